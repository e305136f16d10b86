/*
 * Mixes colours and converts pictures between bitmaps, byte blocks, safe arrays, JPEG files and
 * video frames. Bitmaps hold premultiplied colours, while arrays and frames hold straight ones, so
 * the way out goes through CopyStraight and the way back through FromStraight. BottomUp lets the
 * same copying serve blocks that begin with the bottom row.
 */
#include "kivgraphics.h"

#include "platform/graphics/files/files.h"
#include "platform/media/frames.h"

#include <algorithm>

namespace {

using ui::TBitmap;

// The pixels of an array or a byte block, from the top row on.
template <class View, class Byte>
View BottomUp(Byte* bytes, int32_t width, int32_t height)
{
    // The view starts at the last row in memory and steps backwards. For 2 by 3 pixels the stride
    // is 8, and the rows are read at bytes 16, 8 and 0. The height must be at least 1, or the
    // start lies before the block.
    ptrdiff_t const stride = ptrdiff_t{4} * width;
    return {bytes + stride * (height - 1), -stride, width, height};
}

void CopyStraight(const TBitmap& bitmap, const graphics::PixelTarget& target)
{
    graphics::Copy(bitmap.View(), target);
    // Done in the target after copying, so that the bitmap keeps its premultiplied pixels.
    graphics::Unpremultiply(target);
}

TBitmap FromStraight(const graphics::PixelView& pixels)
{
    TBitmap bitmap(pixels.width, pixels.height);
    graphics::Copy(pixels, bitmap.Target());
    graphics::Premultiply(bitmap.Target());
    return bitmap;
}

}

namespace KIVUTILS {

TColor ColorChannelsChange(TColor color, int red, int green, int blue)
{
    TColor const rgb = ui::ColorToRGB(color);
    // Sums are clamped before they are packed: a red of 250 raised by 10 stays at 255.
    return ui::Rgb(std::clamp(ui::RedOf(rgb) + red, 0, 255), std::clamp(ui::GreenOf(rgb) + green, 0, 255),
        std::clamp(ui::BlueOf(rgb) + blue, 0, 255));
}

TColor ColorChannelsCombine(TColor first, TColor second)
{
    TColor const a = ui::ColorToRGB(first);
    TColor const b = ui::ColorToRGB(second);
    return ui::Rgb(
        (ui::RedOf(a) + ui::RedOf(b)) / 2, (ui::GreenOf(a) + ui::GreenOf(b)) / 2, (ui::BlueOf(a) + ui::BlueOf(b)) / 2);
}

std::vector<uint8_t> BitmapToByteArray(const TBitmap& bitmap)
{
    std::vector<uint8_t> bytes(size_t{4} * bitmap.Width() * bitmap.Height());
    // An empty bitmap has no last row for BottomUp to start from.
    if (!bytes.empty())
        CopyStraight(bitmap, BottomUp<graphics::PixelTarget>(bytes.data(), bitmap.Width(), bitmap.Height()));
    return bytes;
}

SAFEARRAY* CreateImageSafeArray(int32_t width, int32_t height)
{
    // The channel is the first extent, then the column, then the row. GetImageSize and the order
    // of the bytes both rely on this.
    return SafeArrayCreate(VT_UI1, {4, width, height});
}

bool GetImageSize(const SAFEARRAY* image, int32_t& width, int32_t& height)
{
    if (!image || image->type != VT_UI1 || image->extents.size() != 3 || image->extents[0] != 4)
        return false;
    // The caller's numbers must be set beforehand, because extents of {4, 1, 20} set the height to
    // 20 and leave the width untouched.
    if (image->extents[2] != 1)
        height = image->extents[2];
    if (image->extents[1] != 1)
        width = image->extents[1];
    return true;
}

SAFEARRAY* BitmapToSafeArray(const TBitmap& bitmap)
{
    SAFEARRAY* const image = CreateImageSafeArray(bitmap.Width(), bitmap.Height());
    if (image)
        image->bytes = BitmapToByteArray(bitmap);
    return image;
}

TBitmap SafeArrayToBitmap(const SAFEARRAY* image)
{
    // GetImageSize does not write a side of one pixel, so both start at 1.
    int32_t width = 1;
    int32_t height = 1;
    if (!GetImageSize(image, width, height) || image->bytes.empty())
        return {};
    return FromStraight(BottomUp<graphics::PixelView>(image->bytes.data(), width, height));
}

std::vector<uint8_t> BitmapToJpeg(const TBitmap& bitmap)
{
    auto const file = bitmap.Empty() ? std::nullopt : graphics::WriteJpeg(bitmap.View());
    return file ? std::vector<uint8_t>(file->begin(), file->end()) : std::vector<uint8_t>();
}

}

namespace FR3 {

TBitmap VideoDataToBitmap(IUnknown* source)
{
    auto const frame = com::Query<IKIVUncompressedVideoFrame>(source);
    return media::HasPixels(frame.Get()) ? FromStraight(media::View(*frame.Get())) : TBitmap();
}

ComPtr<IKIVUncompressedVideoFrame> BitmapToVideoData(const TBitmap& bitmap, bool flipped, bool keep_alpha)
{
    if (bitmap.Empty())
        return nullptr;
    auto frame = media::MakeFrame(bitmap.Width(), bitmap.Height(), bitmap.Width(), bitmap.Height());
    if (!frame)
        return nullptr;
    // The direction of the rows is recorded here alone, so it has to be set before Target
    // describes the frame to the copy.
    frame->SetColorSpace(flipped ? kBgraBottomUp : kBgra);
    CopyStraight(bitmap, media::Target(*frame.Get()));
    // Alpha is overwritten after the colours were divided by it. Done earlier, the colours of
    // half-transparent pixels would stay darkened. All pixels are treated alike, so the order of
    // the rows does not matter here.
    if (!keep_alpha)
        for (uint8_t *pixel = frame->Buffer(), *end = pixel + frame->DataSize(); pixel < end; pixel += 4)
            pixel[3] = 255;
    return frame;
}

}
