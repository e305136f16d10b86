#pragma once
// Video sources: objects that hand out frames and sound in time order. Times are milliseconds from the start.
//
// Methods answer S_OK, or S_FALSE for a request that is refused or cannot be served. Frames, sound and formats are the
// media objects of platform/media.

#include "platform/com/dispatch.h"

struct IKIVVideoSource : IDispatch {
    static constexpr GUID Iid = "{B6330EEB-F440-4A97-93E4-65E9D09B7BE3}"_guid;
    using Base = IDispatch;

    // The next frame; S_OK without one at the end.
    virtual HRESULT ReadVideo(IUnknown** pVideo) = 0;
    // The next block of sound, at most so long; S_OK without one at the end.
    virtual HRESULT ReadAudio(double Time, IUnknown** pAudio) = 0;
    virtual HRESULT SkipVideo(double nVal) = 0;
    virtual HRESULT SkipAudio(double nVal) = 0;
    virtual HRESULT get_SeekEnabled(VARIANT_BOOL* pVal) = 0;
    virtual HRESULT get_SeekMode(int32_t* pVal) = 0;
    virtual HRESULT put_SeekMode(int32_t newVal) = 0;
    virtual HRESULT Seek(double nVal) = 0;
    virtual HRESULT get_CompressedVideo(VARIANT_BOOL* pVal) = 0;
    virtual HRESULT put_CompressedVideo(VARIANT_BOOL newVal) = 0;
    virtual HRESULT get_videoFormat(IUnknown** pVal) = 0;
    virtual HRESULT get_audioFormat(IUnknown** pVal) = 0;
    virtual HRESULT get_videoCurrentTime(double* pVal) = 0;
    virtual HRESULT get_audioCurrentTime(double* pVal) = 0;
    virtual HRESULT get_SourceCanExpire(VARIANT_BOOL* pVal) = 0;
    virtual HRESULT get_SourceReady(VARIANT_BOOL* pVal) = 0;
    virtual HRESULT SetAdditionalParam(BSTR ParamName, VARIANT ParamValue) = 0;
    virtual HRESULT GetAdditionalParam(BSTR ParamName, VARIANT* ParamValue) = 0;
};

// A source that an XML text describes.
struct IKIVXMLVideoSource : IKIVVideoSource {
    static constexpr GUID Iid = "{16AC16A4-3787-40EA-9B2E-14386F786075}"_guid;
    using Base = IKIVVideoSource;

    virtual HRESULT Open(BSTR XMLString) = 0;
    virtual HRESULT Close() = 0;
    virtual HRESULT get_videoDuration(double* pVal) = 0;
    virtual HRESULT get_audioDuration(double* pVal) = 0;
    virtual HRESULT get_VideoFilesCache(IUnknown** ppunkVal) = 0;
    // Takes either of the two files caches; callers put both, one after the other.
    virtual HRESULT put_VideoFilesCache(IUnknown* punkVal) = 0;
    virtual HRESULT SeekVideo(double dTime) = 0;
    virtual HRESULT SeekAudio(double dTime) = 0;
    virtual HRESULT get_RandomAccess(VARIANT_BOOL* pVal) = 0;
    virtual HRESULT put_RandomAccess(VARIANT_BOOL newVal) = 0;
};

struct IKIVXMLVideoSourceExt : IDispatch {
    static constexpr GUID Iid = "{B9651076-9990-4D22-814A-0AEF6C7FAA9B}"_guid;
    using Base = IDispatch;
    // Takes a changed description without closing; S_FALSE when the source must be opened anew.
    virtual HRESULT Reopen(BSTR XMLString) = 0;
};

struct IKIVXMLVideoSourceSubPicture : IDispatch {
    static constexpr GUID Iid = "{67D956AF-14CB-4262-ABE7-98251C867FC8}"_guid;
    using Base = IDispatch;
    virtual HRESULT get_SeparateSubPictureTracks(VARIANT_BOOL* pVal) = 0;
    virtual HRESULT put_SeparateSubPictureTracks(VARIANT_BOOL newVal) = 0;
    virtual HRESULT get_SubPictureStreamsCount(int32_t* Count) = 0;
    virtual HRESULT get_SubPictureStreamNumber(int32_t* Index) = 0;
    virtual HRESULT put_SubPictureStreamNumber(int32_t Index) = 0;
    virtual HRESULT get_dataFormat(IUnknown** ppunkFormat) = 0;
    virtual HRESULT ReadData(IUnknown** ppunkData) = 0;
};

struct IKIVXMLVideoSourceAdditionalAudioTrack : IDispatch {
    static constexpr GUID Iid = "{30CBD9CB-CE74-4163-BB8B-5FC8ACB99AF2}"_guid;
    using Base = IDispatch;
    virtual HRESULT get_AudioStreamsCount(int32_t* Count) = 0;
    virtual HRESULT get_AudioStreamNumber(int32_t* Index) = 0;
    virtual HRESULT put_AudioStreamNumber(int32_t Index) = 0;
};

// ParsingVideoFile(Percent, Cancel by reference), dispatch id 1.
struct _IKIVXMLVideoSourceEvents {
    static constexpr GUID Iid = "{BA830B44-A4DA-420A-8AF1-7ADC7115F69A}"_guid;
    static constexpr DISPID kParsingVideoFile = 1;
};

struct CKIVXMLSingleVideoSourceClass {
    static constexpr GUID Clsid = "{2B691F84-FF9E-44C9-B9A6-004711A9D452}"_guid;
    using Interface = IKIVXMLVideoSource;
};
struct CKIVXMLMultiVideoSourceClass {
    static constexpr GUID Clsid = "{0C54A79C-88F3-4AE7-9527-21B2CB754BD8}"_guid;
    using Interface = IKIVXMLVideoSource;
};

const com::DispatchTable& MembersOf(const IKIVVideoSource*);
const com::DispatchTable& MembersOf(const IKIVXMLVideoSource*);
const com::DispatchTable& MembersOf(const IKIVXMLVideoSourceExt*);
const com::DispatchTable& MembersOf(const IKIVXMLVideoSourceSubPicture*);
const com::DispatchTable& MembersOf(const IKIVXMLVideoSourceAdditionalAudioTrack*);
