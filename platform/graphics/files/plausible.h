#pragma once

#include "files.h"

#include <algorithm>
#include <cstdint>

namespace graphics {

constexpr int64_t kMostPixels = int64_t(1) << 28;
// Scans of white paper are the emptiest pictures there are. Even one of a single colour takes a JPEG file a byte for
// each 200 pixels; a photo of which less than a hundredth is there shows nothing.
constexpr int64_t kMostPixelsPerByte = 20000;

// Whether a file of so many bytes may hold a picture of that size. One of `few` pixels may be as empty as it likes.
constexpr bool IsPlausible(Size size, int64_t bytes, int64_t few = 0, int64_t most_pixels_per_byte = kMostPixelsPerByte)
{
    int64_t const pixels = int64_t(size.width) * size.height;
    return pixels > 0 && pixels <= kMostPixels && pixels <= std::max(few, bytes * most_pixels_per_byte);
}

}
