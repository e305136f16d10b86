#include "frame_transform.h"

#include "frames.h"

#include "platform/com/object.h"
#include "platform/com/server.h"
#include "platform/graphics/resample.h"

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
    double const shown = std::min(1.0, 1 / share);
    extent = old_size * shown;
    window = (old_size - extent) / 2;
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
        format_ = format ? Copy(ComPtr<IKIVVideoFormat>(format)) : nullptr;
    }
    void SetResizeMode(int32_t mode) override { mode_ = mode; }
    void SetCrop(int32_t percent) override { crop_ = std::clamp(percent, 0, 100); }
    void SetBackColor(int32_t color) override { back_color_ = color; }

    ComPtr<IKIVUncompressedVideoFrame> Transform(IKIVUncompressedVideoFrame* frame) override
    {
        if (!HasPixels(frame) || !format_)
            return nullptr;
        int32_t const width = format_->Width() > 0 ? format_->Width() : frame->Width();
        int32_t const height = format_->Height() > 0 ? format_->Height() : frame->Height();
        double const old_shape = ShapeOf(*frame);
        // 0:1 means a picture in the picture: it has no shape of its own, whatever it shows fills it.
        bool const any_shape = format_->AspectRatioX() == 0 && format_->AspectRatioY() == 1;
        double const new_shape =
            any_shape ? old_shape : Shape(format_->AspectRatioX(), format_->AspectRatioY(), width, height);
        bool const bottom_up = format_->ColorSpace() == kBgraBottomUp;

        if (frame->Width() == width && frame->Height() == height && std::abs(old_shape - new_shape) < 1e-6 &&
            (frame->ColorSpace() == kBgraBottomUp) == bottom_up)
            return WithFormatAspect(frame->Duplicate().As<IKIVUncompressedVideoFrame>());

        auto made = MakeFrame(width, height, 0, 0);
        if (!made)
            return nullptr;
        made->SetColorSpace(bottom_up ? kBgraBottomUp : kBgra);
        Draw(*frame, *made, Place(old_shape / new_shape, frame->Width(), frame->Height(), width, height));
        CopyTime(*frame, *made);
        return WithFormatAspect(made);
    }

private:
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

    void Draw(const IKIVUncompressedVideoFrame& from, IKIVUncompressedVideoFrame& to, const Placement& place) const
    {
        if (place.width < to.Width() || place.height < to.Height())
            FillWithBackColor(to);
        graphics::PixelTarget const whole = Target(to);
        graphics::PixelTarget const target{
            whole.Row(place.top) + place.left * ptrdiff_t(4), whole.stride, place.width, place.height};
        Resample(
            View(from), place.window, target, mode_ & kBestFilter ? graphics::Filter::Cubic : graphics::Filter::Linear);
    }

    void FillWithBackColor(IKIVUncompressedVideoFrame& frame) const
    {
        uint8_t* pixel = frame.Buffer();
        for (uint8_t* const end = pixel + frame.DataSize(); pixel < end; pixel += 4) {
            pixel[0] = static_cast<uint8_t>(back_color_ >> 16);
            pixel[1] = static_cast<uint8_t>(back_color_ >> 8);
            pixel[2] = static_cast<uint8_t>(back_color_);
            pixel[3] = 255;
        }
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
