#pragma once
// Colours mixed, and pictures on their way between windows, frames and servers.

#include "platform/com/variant.h"
#include "platform/media/data.h"
#include "platform/ui/draw/bitmap.h"
#include "platform/ui/draw/color.h"

namespace KIVUTILS {

using ui::TBitmap;
using ui::TColor;

using ui::ColorChannelsChange;
TColor ColorChannelsChange(TColor color, int red, int green, int blue);
TColor ColorChannelsCombine(TColor first, TColor second); // half of each

// Bytes and arrays hold blue, green, red and alpha (not premultiplied) of each pixel, the bottom row first. Arrays
// belong to the caller.
std::vector<uint8_t> BitmapToByteArray(const TBitmap& bitmap);
SAFEARRAY* CreateImageSafeArray(int32_t width, int32_t height);
// False for what is no picture. A side of one pixel leaves its number as it is.
bool GetImageSize(const SAFEARRAY* image, int32_t& width, int32_t& height);
SAFEARRAY* BitmapToSafeArray(const TBitmap& bitmap);
TBitmap SafeArrayToBitmap(const SAFEARRAY* image); // an empty one for what is no picture

// Files in memory. Empty when there are no pixels, or none that can be read.
std::vector<uint8_t> BitmapToJpeg(const TBitmap& bitmap);
inline TBitmap JpegToBitmap(std::span<const uint8_t> file)
{
    return TBitmap::Decode(file);
}
inline std::vector<uint8_t> BitmapToPNG(const TBitmap& bitmap)
{
    return bitmap.EncodePng();
}
inline TBitmap PNGToBitmap(std::span<const uint8_t> file)
{
    return TBitmap::Decode(file);
}

}

namespace FR3 {

// Empty when there is no picture in the data.
ui::TBitmap VideoDataToBitmap(IUnknown* source);
// Nothing for an empty bitmap. `flipped` frames have the bottom row first; without its alpha the picture is opaque.
ComPtr<IKIVUncompressedVideoFrame> BitmapToVideoData(const ui::TBitmap& bitmap, bool flipped, bool keep_alpha);

}
