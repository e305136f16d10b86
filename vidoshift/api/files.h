#pragma once
// What is known of a media file, and the two caches that keep files and pictures open between uses.

#include "platform/com/dispatch.h"
#include "platform/media/losses.h"

#include <string>
#include <vector>

struct IKIVVideoFileSetting : IDispatch {
    static constexpr GUID Iid = "{CEF898F0-7894-4638-8082-6E403CCFDF2D}"_guid;
    using Base = IDispatch;
    virtual HRESULT get_FilePath(BSTR* bsFilePath) = 0;
    virtual HRESULT get_videoTracksCount(int32_t* pVal) = 0;
    // Of the selected video track.
    virtual HRESULT get_audioTracksCount(int32_t* pVal) = 0;
    virtual HRESULT get_dataTracksCount(int32_t* pVal) = 0;
    virtual HRESULT get_videoDuration(int32_t TrackIndex, double* pVal) = 0;
    virtual HRESULT get_audioDuration(int32_t TrackIndex, double* pVal) = 0;
    virtual HRESULT get_dataDuration(int32_t TrackIndex, double* pVal) = 0;
    virtual HRESULT get_videoFormat(int32_t TrackIndex, IUnknown** ppunkVal) = 0;
    virtual HRESULT get_audioFormat(int32_t TrackIndex, IUnknown** ppunkVal) = 0;
    virtual HRESULT get_dataFormat(int32_t TrackIndex, IUnknown** ppunkVal) = 0;
    virtual HRESULT get_SeekEnabled(VARIANT_BOOL* pVal) = 0;
};

struct IKIVVideoFileSetting2 : IDispatch {
    static constexpr GUID Iid = "{85CF458E-1D17-4A26-8FF7-1B24C427E15B}"_guid;
    using Base = IDispatch;
    virtual HRESULT get_videoTrackNumber(int32_t* pVal) = 0;
    virtual HRESULT put_videoTrackNumber(int32_t newVal) = 0;
};

struct IKIVLanguageSetting : IDispatch {
    static constexpr GUID Iid = "{94A0F12E-9927-4124-B064-70A3A1FBAB5C}"_guid;
    using Base = IDispatch;
    virtual HRESULT get_LanguageCodeExists(VARIANT_BOOL* pVal) = 0;
    virtual HRESULT get_audioLanguageCode(int32_t TrackIndex, uint16_t* pVal) = 0;
    virtual HRESULT get_audioLanguageName(int32_t TrackIndex, BSTR* pVal) = 0;
    virtual HRESULT get_dataLanguageCode(int32_t TrackIndex, uint16_t* pVal) = 0;
    virtual HRESULT get_dataLanguageName(int32_t TrackIndex, BSTR* pVal) = 0;
};

struct IKIVVideoFilesCache : IDispatch {
    static constexpr GUID Iid = "{8386F6BD-E26D-40B1-9427-F4131C2BF1F1}"_guid;
    using Base = IDispatch;
    virtual HRESULT GetFileSetting(BSTR bsFilePath, IKIVVideoFileSetting** pVal) = 0;
    virtual HRESULT get_MaxFilesCount(int32_t* pVal) = 0;
    virtual HRESULT put_MaxFilesCount(int32_t newVal) = 0;
    // Starts to open the file in the background.
    virtual HRESULT PrepareFile(BSTR bsFilePath) = 0;
    // Lends out an open reader, an IVideoFile3, that nobody else uses until it is given back.
    virtual HRESULT LockVideoFile(BSTR bsFilePath, IUnknown** ppunkVal) = 0;
    virtual HRESULT UnlockVideoFile(IUnknown* punkVal) = 0;
    virtual HRESULT Clear() = 0;
    virtual HRESULT RemoveVideoFile(BSTR bsFilePath) = 0;
};

// The video files cache has it too. Each file takes a moment to open, and an album has hundreds.
struct IFilesLearner : IUnknown {
    static constexpr GUID Iid = "{B1F6A0D2-4E0C-4C7E-9A55-7D3B0E2C8F16}"_guid;
    using Base = IUnknown;
    // Opens those that are not known yet side by side, so that GetFileSetting answers at once. One that cannot be
    // opened, or only slowly, is left to GetFileSetting.
    virtual void LearnFiles(const std::vector<std::string>& paths) = 0;
};

// ProcessVideoFile(ID, Percent, Cancel by reference), dispatch id 1.
struct _IKIVVideoFilesCacheEvents {
    static constexpr GUID Iid = "{7594A7A9-0A79-4090-8D14-3F31A9EC18F2}"_guid;
    static constexpr DISPID kProcessVideoFile = 1;
};

struct IKIVImageFilesCache : IDispatch {
    static constexpr GUID Iid = "{6ACF5139-3542-403D-BD11-92C3CBB569AB}"_guid;
    using Base = IDispatch;
    // The budget in bytes; negative for none.
    virtual HRESULT get_MaxSizes(int32_t* pVal) = 0;
    virtual HRESULT put_MaxSizes(int32_t newVal) = 0;
    virtual HRESULT get_ResizeMode(int32_t* pVal) = 0;
    virtual HRESULT put_ResizeMode(int32_t newVal) = 0;
    virtual HRESULT get_BackColor(int32_t* pVal) = 0;
    virtual HRESULT put_BackColor(int32_t newVal) = 0;
    virtual HRESULT PrepareImage(BSTR bsFilePath, int32_t Width, int32_t Height) = 0;
    // Only with -1, -1: the picture at its own size.
    virtual HRESULT LoadImageA(BSTR bsFilePath, int32_t Width, int32_t Height, IUnknown** ppunkVal) = 0;
    virtual HRESULT Clear() = 0;
    virtual HRESULT RemoveImage(BSTR bsFilePath) = 0;
};

struct IKIVImageFilesCache2 : IKIVImageFilesCache {
    static constexpr GUID Iid = "{059CE774-7BAC-4ABA-B5C1-9DE7C52CE9E2}"_guid;
    using Base = IKIVImageFilesCache;
    using IKIVImageFilesCache::LoadImageA;
    using IKIVImageFilesCache::PrepareImage;
    virtual HRESULT PrepareImage(
        BSTR bsFilePath, int32_t Width, int32_t Height, int32_t lAspectX, int32_t lAspectY) = 0;
    // The picture at its own size when Width or Height is not positive.
    virtual HRESULT LoadImageA(
        BSTR bsFilePath, int32_t Width, int32_t Height, int32_t lAspectX, int32_t lAspectY, IUnknown** ppunkVal) = 0;
};

// The image files cache has it too. A photo that can't be read leaves a black slide, and nobody else says so.
struct IUnreadablePictures : IUnknown {
    static constexpr GUID Iid = "{6D0B9A43-57C8-4E07-9C35-0A2F8B6E1D94}"_guid;
    using Base = IUnknown;
    // Those since the last call.
    virtual media::Losses Take() = 0;
};

struct CKIVVideoFileSettingClass {
    static constexpr GUID Clsid = "{37F4968B-293F-42AB-8D7A-643705129559}"_guid;
    using Interface = IKIVVideoFileSetting;
};
struct CKIVVideoFilesCacheClass {
    static constexpr GUID Clsid = "{76F7C553-1E93-4908-8AAD-153568FCAC04}"_guid;
    using Interface = IKIVVideoFilesCache;
};
struct CKIVImageFilesCacheClass {
    static constexpr GUID Clsid = "{95DB0423-8FA7-46BA-9133-6C04AB6EDA26}"_guid;
    using Interface = IKIVImageFilesCache2;
};

const com::DispatchTable& MembersOf(const IKIVVideoFileSetting*);
const com::DispatchTable& MembersOf(const IKIVVideoFileSetting2*);
const com::DispatchTable& MembersOf(const IKIVLanguageSetting*);
const com::DispatchTable& MembersOf(const IKIVVideoFilesCache*);
// Late-bound callers reach only PrepareImage and LoadImageA with five arguments.
const com::DispatchTable& MembersOf(const IKIVImageFilesCache2*);
