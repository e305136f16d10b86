/*
 * Checks frames, opens them as top-down views and works on the alpha of their pixels. View and
 * Target hide the row order behind the sign of the stride, so the loops over rows need not know
 * it. MultiplyByAlpha and DivideByAlpha change the picture in place and belong around work that
 * mixes neighbouring pixels.
 */
#include "pixels.h"

#include "pixel_words.h"
#include "vectorize.h"

#include <algorithm>

namespace media {
namespace {

// All bits that are set in every pixel.
MEDIA_VECTORIZED uint32_t CommonBits(const PixelWord* row, int32_t width)
{
    // A bit survives only if every pixel has it, so an alpha below 255 anywhere leaves the top
    // byte below 255. The loop needs no early exit for that.
    uint32_t common = ~0u;
    for (int32_t x = 0; x < width; x++)
        common &= row[x];
    return common;
}

MEDIA_VECTORIZED void MultiplyRow(PixelWord* row, int32_t width)
{
    for (int32_t x = 0; x < width; x++) {
        uint32_t const alpha = row[x] >> 24;
        // The alpha is taken out before the colours are scaled and put back unchanged, since
        // DivideRow needs it later.
        row[x] = ShareOfPixel(row[x] & 0x00FFFFFF, alpha) | alpha << 24;
    }
}

void DivideRow(uint8_t* row, int32_t width)
{
    for (uint8_t* const end = row + width * 4; row < end; row += 4) {
        int const alpha = row[3];
        // Alpha 0 would divide by zero, and at 255 the colours would come out the same.
        if (alpha == 0 || alpha == 255)
            continue;
        // Rounds to the nearest value: 100 at alpha 128 gives (25500 + 64) / 128 = 199. A colour
        // above its alpha would exceed 255, so it is capped before the cast can wrap it.
        for (int channel = 0; channel < 3; channel++)
            row[channel] = static_cast<uint8_t>(std::min(255, (row[channel] * 255 + alpha / 2) / alpha));
    }
}

}

bool HasPixels(const IKIVUncompressedVideoFrame* frame)
{
    // The product is formed in 64 bits, as large sizes could overflow 32.
    return frame && frame->Data() && frame->Width() > 0 && frame->Height() > 0 &&
        int64_t(frame->Stride()) * frame->Height() <= frame->DataSize();
}

double Shape(int32_t aspect_x, int32_t aspect_y, int32_t width, int32_t height)
{
    return aspect_x > 0 && aspect_y > 0 ? double(aspect_x) / aspect_y : double(width) / height;
}

double ShapeOf(const IKIVUncompressedVideoFrame& frame)
{
    return Shape(frame.AspectRatioX(), frame.AspectRatioY(), frame.Width(), frame.Height());
}

PixelView View(const IKIVUncompressedVideoFrame& frame)
{
    ptrdiff_t const stride = frame.Stride();
    bool const bottom_up = frame.ColorSpace() == kBgraBottomUp;
    // With a negative stride, each step down the picture goes back in memory.
    return {Row(frame, 0), bottom_up ? -stride : stride, frame.Width(), frame.Height()};
}

PixelTarget Target(IKIVUncompressedVideoFrame& frame)
{
    // Buffer() comes before View(), because it may give the frame other bytes. The distance of the
    // top row from Data() then holds for the writable pointer too.
    uint8_t* const buffer = frame.Buffer();
    PixelView const view = View(frame);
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

bool IsOpaque(const PixelView& picture)
{
    for (int32_t y = 0; y < picture.height; y++) {
        if (CommonBits(reinterpret_cast<const PixelWord*>(picture.Row(y)), picture.width) >> 24 != 255)
            return false;
    }
    return true;
}

void MultiplyByAlpha(const PixelTarget& picture)
{
    for (int32_t y = 0; y < picture.height; y++)
        MultiplyRow(reinterpret_cast<PixelWord*>(picture.Row(y)), picture.width);
}

void DivideByAlpha(const PixelTarget& picture)
{
    for (int32_t y = 0; y < picture.height; y++)
        DivideRow(picture.Row(y), picture.width);
}

}
