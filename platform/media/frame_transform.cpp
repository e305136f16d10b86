/*
 * Scales an uncompressed frame to the size, shape and row order of a set format, with bars or cut
 * edges where the shapes differ. Transform hands back a duplicate when nothing would change;
 * otherwise it gives Fit a callback that resamples the old pixels. Fit makes the new frame, has
 * Place work out the source window and target rectangle, paints any bars and runs the callback.
 * Without a format both return nothing.
 */
#include "frame_transform.h"

#include "frames.h"

#include "platform/com/object.h"
#include "platform/com/server.h"

#include <algorithm>
#include <cmath>

namespace media {
namespace {

struct Placement {
    graphics::PixelWindow window; // of the old frame
    int32_t left, top, width, height; // in the new one
};

// One side of the picture: a share of 1 covers the new frame's side exactly, less leaves bars, more is cut.
void PlaceSide(
    double share, int32_t old_size, int32_t new_size, double& window, double& extent, int32_t& begin, int32_t& size)
{
    // A share of 1.333 shows 1 / 1.333 = 75% of the old side: 360 of 480 lines, with the window
    // starting at 60 so that both edges lose the same.
    double const shown = std::min(1.0, 1 / share);
    extent = old_size * shown;
    window = (old_size - extent) / 2;
    // A share of 0.75 gives 1440 of 1920 pixels, and `begin` becomes 240. The lower bound of 1
    // keeps a very flat picture from vanishing.
    size = std::clamp(static_cast<int32_t>(std::lround(new_size * std::min(share, 1.0))), 1, new_size);
    // A bar of one line is rounding, not a difference in shape.
    if (new_size - size <= 2)
        size = new_size;
    begin = (new_size - size) / 2;
}

class FrameTransform : public com::Object<IKIVVideoFrameTransform> {
public:
    void SetFormat(IKIVVideoFormat* format) override
    {
        // An independent copy, so later changes to the caller's format have no effect here; null
        // clears it.
        format_ = format ? Copy(ComPtr<IKIVVideoFormat>(format)) : nullptr;
    }
    void SetResizeMode(int32_t mode) override { mode_ = mode; }
    void SetCrop(int32_t percent) override { crop_ = std::clamp(percent, 0, 100); }
    void SetBackColor(int32_t color) override { back_color_ = color; }

    ComPtr<IKIVUncompressedVideoFrame> Transform(IKIVUncompressedVideoFrame* frame) override
    {
        if (!HasPixels(frame) || !format_)
            return nullptr;
        graphics::PixelView const picture = View(*frame);
        Size const size = NewSize(picture.width, picture.height);
        double const shape = ShapeOf(*frame);
        bool const same_rows = (frame->ColorSpace() == kBgraBottomUp) == IsBottomUp();
        // Row order counts too, as the duplicate keeps the old one. Shapes are quotients of
        // doubles, hence the tolerance.
        if (size.width == picture.width && size.height == picture.height && same_rows &&
            std::abs(shape - NewShape(size, shape)) < 1e-6)
            return WithFormatAspect(frame->Duplicate().As<IKIVUncompressedVideoFrame>());

        auto const filter = mode_ & kBestFilter ? graphics::Filter::Cubic : graphics::Filter::Linear;
        auto const made = Fit(picture.width, picture.height, shape,
            [&](const graphics::PixelWindow& part, const graphics::PixelTarget& target) {
                Resample(picture, part, target, filter);
                return true;
            });
        if (made)
            CopyTime(*frame, *made);
        return made;
    }

    ComPtr<IKIVUncompressedVideoFrame> Fit(int32_t width, int32_t height, double shape, const DrawPart& draw) override
    {
        if (!format_ || width <= 0 || height <= 0)
            return nullptr;
        Size const size = NewSize(width, height);
        auto const made = MakeFrame(size.width, size.height, 0, 0);
        if (!made)
            return nullptr;
        // Must come before Target, which reads the colour space to choose the direction of the
        // rows.
        made->SetColorSpace(IsBottomUp() ? kBgraBottomUp : kBgra);
        Placement const place = Place(shape / NewShape(size, shape), width, height, size.width, size.height);
        graphics::PixelTarget const whole = Target(*made);
        if (place.width < size.width || place.height < size.height)
            graphics::Fill(whole, BackPixel());
        // Keeps the stride of the whole frame, so that each step to the next row passes over the
        // side bars.
        graphics::PixelTarget const target{
            whole.Row(place.top) + place.left * ptrdiff_t(4), whole.stride, place.width, place.height};
        return draw(place.window, target) ? WithFormatAspect(made) : nullptr;
    }

private:
    struct Size {
        int32_t width, height;
    };

    bool IsBottomUp() const { return format_->ColorSpace() == kBgraBottomUp; }
    Size NewSize(int32_t width, int32_t height) const
    {
        // A side that the format leaves at 0 or less keeps the source's length, each side on its
        // own.
        return {format_->Width() > 0 ? format_->Width() : width, format_->Height() > 0 ? format_->Height() : height};
    }
    // 0:1 means a picture in the picture: it has no shape of its own, whatever it shows fills it.
    double NewShape(Size size, double old_shape) const
    {
        bool const any_shape = format_->AspectRatioX() == 0 && format_->AspectRatioY() == 1;
        return any_shape ? old_shape : Shape(format_->AspectRatioX(), format_->AspectRatioY(), size.width, size.height);
    }

    ComPtr<IKIVUncompressedVideoFrame> WithFormatAspect(ComPtr<IKIVUncompressedVideoFrame> frame) const
    {
        frame->SetAspectRatioX(format_->AspectRatioX());
        frame->SetAspectRatioY(format_->AspectRatioY());
        return frame;
    }

    // `wider` is how much wider than the new frame the picture is, by shape.
    Placement Place(double wider, int32_t old_width, int32_t old_height, int32_t width, int32_t height) const
    {
        auto const mode = static_cast<ResizeMode>(mode_ & ~kBestFilter);
        double across = 1, down = 1;
        if (mode != ResizeMode::Stretch) {
            // For a 4:3 picture in a 16:9 frame `wider` is 0.75, so `fit` is 1 and `fill` 1.333.
            // Fit gives down 1 and across 0.75, with bars at the sides; Fill gives 1.333 and 1,
            // which cuts lines; a crop of 50 gives 1.167 and 0.875, some of both. Unknown modes
            // act as Fit.
            double const fit = std::min(1.0, 1 / wider);
            double const fill = std::max(1.0, 1 / wider);
            double const way = mode == ResizeMode::Fill ? 1 : mode == ResizeMode::Crop ? crop_ / 100.0 : 0;
            down = fit + (fill - fit) * way;
            across = down * wider;
        }
        Placement place;
        PlaceSide(across, old_width, width, place.window.left, place.window.width, place.left, place.width);
        PlaceSide(down, old_height, height, place.window.top, place.window.height, place.top, place.height);
        return place;
    }

    uint32_t BackPixel() const
    {
        // The setting holds red in its lowest byte, the pixel holds blue there: 0x000000FF becomes
        // 0xFFFF0000.
        uint32_t const red = back_color_ & 0xFF, green = back_color_ >> 8 & 0xFF, blue = back_color_ >> 16 & 0xFF;
        return 0xFF000000 | red << 16 | green << 8 | blue;
    }

    ComPtr<IKIVVideoFormat> format_;
    int32_t mode_ = 0;
    int32_t crop_ = 0;
    int32_t back_color_ = 0;
};

}

std::vector<com::ServedClass> TransformClasses()
{
    return {com::Serve<FrameTransform>(CKIVVideoFrameTransform::Clsid, "CKIVVideoFrameTransform")};
}

}
