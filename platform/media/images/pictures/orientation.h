#pragma once
// Which way up a camera was held.

#include "platform/media/data.h"

#include <cstdint>
#include <span>

namespace images {

// The orientation of an "Exif" block, 1 to 8; 1 is upright, and what is said by a block that says nothing.
int ExifOrientation(std::span<const uint8_t> block);

// Whether a picture of that orientation lies on its side.
constexpr bool IsSideways(int orientation)
{
    return orientation >= 5;
}

// The picture turned upright; nothing when there is no room for it.
ComPtr<IKIVUncompressedVideoFrame> TurnedUpright(ComPtr<IKIVUncompressedVideoFrame> picture, int orientation);

}
