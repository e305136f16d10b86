#pragma once
// Fits a frame into a format: its size, shape and colour space.

#include "data.h"
#include "formats.h"

#include "platform/graphics/resample.h"

#include <functional>

enum class ResizeMode : int32_t {
    Stretch = 0,
    // The whole picture, with bars where the shapes differ.
    Fit = 1,
    // The whole screen, with the picture's edges cut where the shapes differ.
    Fill = 2,
    // Between the two, as far as the crop setting says: 0 fits, 100 fills.
    Crop = 3,
};
// Added to a mode, asks for the best filter instead of a quick one.
inline constexpr int32_t kBestFilter = 0x100;

struct IKIVVideoFrameTransform : IUnknown {
    static constexpr GUID Iid = "{DEA8B89A-6350-49E0-890A-84377006633C}"_guid;
    using Base = IUnknown;

    virtual void SetFormat(IKIVVideoFormat* format) = 0;
    virtual void SetResizeMode(int32_t mode) = 0;
    virtual void SetCrop(int32_t percent) = 0;
    // 0x00BBGGRR, the colour of the bars.
    virtual void SetBackColor(int32_t color) = 0;

    // A new frame with the time stamp, duration and flag of the old one; nothing when it cannot be made. A frame that
    // fits already is handed back as a cheap copy.
    virtual ComPtr<IKIVUncompressedVideoFrame> Transform(IKIVUncompressedVideoFrame* frame) = 0;

    // Fills the target with a part of the picture; false when it can't.
    using DrawPart = std::function<bool(const graphics::PixelWindow& part, const graphics::PixelTarget& target)>;
    // The same for an opaque picture of that size and shape that is no frame yet: `draw` puts it where it belongs in
    // the new one, at its new size.
    virtual ComPtr<IKIVUncompressedVideoFrame> Fit(
        int32_t width, int32_t height, double shape, const DrawPart& draw) = 0;
};

struct CKIVVideoFrameTransform {
    static constexpr GUID Clsid = "{E093D454-88E3-44B2-84DC-F4270861298D}"_guid;
    using Interface = IKIVVideoFrameTransform;
};
