/*
 * Works out the shape, row layout and timing of uncompressed frames, with signed strides that let
 * callers walk top-down and bottom-up frames alike.
 */
#include "frames.h"

#include <cmath>

namespace media {

bool HasPixels(const IKIVUncompressedVideoFrame* frame)
{
    // The product is taken in 64 bits, as stride times height can exceed 32; a null frame stops at
    // the first test.
    return frame && frame->Data() && frame->Width() > 0 && frame->Height() > 0 &&
        int64_t(frame->Stride()) * frame->Height() <= frame->DataSize();
}

double Shape(int32_t aspect_x, int32_t aspect_y, int32_t width, int32_t height)
{
    // 720 x 576 with 16:9 gives 1.78, with 0:0 or 0:1 it gives 1.25; in that second case the
    // height must not be 0.
    return aspect_x > 0 && aspect_y > 0 ? double(aspect_x) / aspect_y : double(width) / height;
}

double ShapeOf(const IKIVUncompressedVideoFrame& frame)
{
    return Shape(frame.AspectRatioX(), frame.AspectRatioY(), frame.Width(), frame.Height());
}

bool FitTheSameScreen(const IKIVUncompressedVideoFrame& a, const IKIVUncompressedVideoFrame& b)
{
    return a.Width() == b.Width() && a.Height() == b.Height() && std::abs(ShapeOf(a) - ShapeOf(b)) < 1e-6;
}

graphics::PixelView View(const IKIVUncompressedVideoFrame& frame)
{
    ptrdiff_t const stride = frame.Stride();
    bool const bottom_up = frame.ColorSpace() == kBgraBottomUp;
    return {Row(frame, 0), bottom_up ? -stride : stride, frame.Width(), frame.Height()};
}

graphics::PixelTarget Target(IKIVUncompressedVideoFrame& frame)
{
    // The first row's offset within Data() is applied to Buffer(), so writing starts on the row
    // that View found, whichever way the rows run.
    uint8_t* const buffer = frame.Buffer();
    graphics::PixelView const view = View(frame);
    return {buffer + (view.pixels - frame.Data()), view.stride, view.width, view.height};
}

ComPtr<IKIVUncompressedVideoFrame> MakeLike(const IKIVUncompressedVideoFrame& frame)
{
    auto made = MakeFrame(frame.Width(), frame.Height(), frame.AspectRatioX(), frame.AspectRatioY());
    if (!made)
        return nullptr;
    made->SetColorSpace(frame.ColorSpace());
    CopyTime(frame, *made);
    return made;
}

void CopyTime(const IVODUzuruData& from, IVODUzuruData& to)
{
    to.SetTimeStamp(from.TimeStamp());
    to.SetDuration(from.Duration());
    to.SetDiscontinuity(from.Discontinuity());
}

}
