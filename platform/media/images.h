#pragma once
// Still pictures, and everything that changes a picture: effects, transitions, overlays, sub-pictures.

#include "data.h"

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

struct IImageFile3 : IUnknown {
    static constexpr GUID Iid = "{7879A2A8-02D0-48A7-929D-1316FC6C97AA}"_guid;
    using Base = IUnknown;

    // The picture as one sees it, turned as its camera says, with its alpha; nothing when it cannot be read or is
    // absurdly large.
    virtual ComPtr<IKIVUncompressedVideoFrame> Load(std::string_view path) = 0;
    // The same when it will be shown no larger than width x height: it may come smaller than it lies in the file, but
    // never smaller than needed to fill that size. Much quicker for photos. Its aspect ratio is the size in the file.
    virtual ComPtr<IKIVUncompressedVideoFrame> LoadScaled(std::string_view path, int32_t width, int32_t height) = 0;
    // The same, and tells whether a part of the picture, or all of it, is missing or wrong because the file is damaged.
    // When there is no picture and no damage, the file could not be opened or read.
    virtual ComPtr<IKIVUncompressedVideoFrame> LoadAndCheck(
        std::string_view path, int32_t width, int32_t height, bool& damaged)
    {
        damaged = false;
        return LoadScaled(path, width, height);
    }
    // The size in which Load would give it. False for what is no picture or absurdly large; what else may be wrong with
    // a picture shows only when it is loaded, which takes much longer.
    virtual bool ReadSize(std::string_view path, int32_t& width, int32_t& height) = 0;
    // Type 0 by the ending of the name, 1 BMP, 2 JPEG, 3 PNG.
    virtual HRESULT Save(IKIVUncompressedVideoFrame* frame, int32_t type, std::string_view path) = 0;
};

// Applies a text of effects to frames; a transition is an effect with two pictures.
struct IImageTransforms : IUnknown {
    static constexpr GUID Iid = "{7D0E3B52-1F0C-4C6E-8E55-6B1A5E0C3F11}"_guid;
    using Base = IUnknown;

    // "VideoTransforms", "InitialVideoTransforms", "transforms" with effects inside, or one "VideoCompose". False when
    // the text is none of these; effects that are not known are passed over.
    virtual bool SetXml(std::string_view xml) = 0;
    // How many effects of the text are understood.
    virtual int32_t EffectsCount() const = 0;
    // The picture at that time. Effects work on source 0; a transition shows 1 leaving and 2 coming. The answer is
    // source 0 itself when nothing changes it. Sources are never written to.
    virtual ComPtr<IKIVUncompressedVideoFrame> Transform(
        double ms, std::span<const ComPtr<IKIVUncompressedVideoFrame>> sources) = 0;
};

struct TransitionInfo {
    int32_t id;
    std::string name;
    std::string category;
};

// The transitions that "effectid" may name, in the order in which people are shown them; those of one category stand
// together. 1 is a crossfade; ids up to 0 are no transition.
struct IImageCompose3 : IUnknown {
    static constexpr GUID Iid = "{7D0E3B52-1F0C-4C6E-8E55-6B1A5E0C3F12}"_guid;
    using Base = IUnknown;
    virtual const std::vector<TransitionInfo>& Transitions() const = 0;
    // What the transition shows at a completeness: up to 0 the old picture, from 1 on the new one.
    virtual ComPtr<IKIVUncompressedVideoFrame> Compose(
        IKIVUncompressedVideoFrame* from, IKIVUncompressedVideoFrame* to, double completeness, int32_t id) = 0;
};

// Lays a picture over another as an "OverlaySetting" says: place, path, size, rotation, transparency, colour key.
struct IOverlayTransform : IUnknown {
    static constexpr GUID Iid = "{AFD10E92-01EC-4DE3-941B-D9783097BF95}"_guid;
    using Base = IUnknown;

    virtual HRESULT SetSetting(std::string_view xml) = 0;
    // At a time since the overlay's start; changes the main picture.
    virtual HRESULT Compose(double ms, IKIVUncompressedVideoFrame* overlay, IKIVUncompressedVideoFrame* main) = 0;
};

// Draws the texts of a subtitle file.
struct ISubPictureRenderer : IUnknown {
    static constexpr GUID Iid = "{E87A491F-2082-47B9-A827-3220B7F46BCA}"_guid;
    using Base = IUnknown;

    virtual void SetFrameSize(int32_t width, int32_t height) = 0;
    virtual void SetTop(bool value) = 0;
    virtual void SetFont(
        std::string_view family, double size, bool bold, bool italic, bool underline, bool strikeout) = 0;
    virtual void SetAlpha(int32_t value) = 0;
    virtual void SetColor(int32_t value) = 0;
    virtual HRESULT Open(std::string_view path) = 0;
    // The same with what such a file holds.
    virtual HRESULT OpenText(std::string_view content) = 0;
    // Draws what the file shows at the frame's time.
    virtual HRESULT Draw(IKIVUncompressedVideoFrame* frame) = 0;
    virtual ComPtr<IUnknown> DataFormat() const = 0;
    virtual ComPtr<IVODUzuruData> DataAt(double ms) = 0;
};

struct ImageFile3 {
    static constexpr GUID Clsid = "{837801EA-28BC-4777-8484-C57A3BE57BAC}"_guid;
    using Interface = IImageFile3;
};
struct ImageTransforms {
    static constexpr GUID Clsid = "{7D0E3B52-1F0C-4C6E-8E55-6B1A5E0C3F13}"_guid;
    using Interface = IImageTransforms;
};
struct ImageCompose3 {
    static constexpr GUID Clsid = "{7D0E3B52-1F0C-4C6E-8E55-6B1A5E0C3F14}"_guid;
    using Interface = IImageCompose3;
};
struct OverlayTransform {
    static constexpr GUID Clsid = "{6F47BB3A-89CA-4CB3-99D7-B097C5794FE2}"_guid;
    using Interface = IOverlayTransform;
};
struct SubPictureRenderer {
    static constexpr GUID Clsid = "{1F4177DD-021B-44F8-A1C6-7EC2C0864001}"_guid;
    using Interface = ISubPictureRenderer;
};
