/*
 * Whole-picture operations on 32-bit pixels, done row by row through Row(), so the stride may be
 * negative. Multiplying works on whole words, while dividing goes byte by byte because each pixel
 * has its own divisor. Conversions happen in place, and rounding makes the way there and back
 * inexact at low alpha.
 */
#include "pixels.h"

#include "pixel_words.h"

#include "platform/base/vectorize.h"

#include <algorithm>
#include <cstring>

namespace graphics {
namespace {

// All bits that are set in every pixel.
VECTORIZED uint32_t CommonBits(const PixelWord* row, int32_t width)
{
    // Starts with all bits set, so an empty row counts as opaque.
    uint32_t common = ~0u;
    for (int32_t x = 0; x < width; x++)
        common &= row[x];
    return common;
}

VECTORIZED void MultiplyRow(PixelWord* row, int32_t width)
{
    for (int32_t x = 0; x < width; x++) {
        uint32_t const alpha = row[x] >> 24;
        // Alpha is masked out first, or it would be scaled by itself. With alpha 128 a colour of
        // 200 becomes 100.
        row[x] = ScalePixel(row[x] & 0x00FFFFFF, alpha) | alpha << 24;
    }
}

void DivideRow(uint8_t* row, int32_t width)
{
    for (uint8_t* const end = row + width * 4; row < end; row += 4) {
        int const alpha = row[3];
        // Alpha 0 would divide by zero, and 255 changes nothing.
        if (alpha == 0 || alpha == 255)
            continue;
        // With alpha 128 a colour of 64 becomes (16320 + 64) / 128 = 128. A colour greater than
        // its alpha would pass 255, hence the limit.
        for (int channel = 0; channel < 3; channel++)
            row[channel] = static_cast<uint8_t>(std::min(255, (row[channel] * 255 + alpha / 2) / alpha));
    }
}

}

bool IsOpaque(const PixelView& picture)
{
    for (int32_t y = 0; y < picture.height; y++) {
        if (CommonBits(reinterpret_cast<const PixelWord*>(picture.Row(y)), picture.width) >> 24 != 255)
            return false;
    }
    return true;
}

void Premultiply(const PixelTarget& picture)
{
    for (int32_t y = 0; y < picture.height; y++)
        MultiplyRow(reinterpret_cast<PixelWord*>(picture.Row(y)), picture.width);
}

void Unpremultiply(const PixelTarget& picture)
{
    for (int32_t y = 0; y < picture.height; y++)
        DivideRow(picture.Row(y), picture.width);
}

void Fill(const PixelTarget& target, uint32_t pixel)
{
    for (int32_t y = 0; y < target.height; y++)
        std::fill_n(reinterpret_cast<PixelWord*>(target.Row(y)), target.width, pixel);
}

void Copy(const PixelView& from, const PixelTarget& to)
{
    for (int32_t y = 0; y < to.height; y++)
        std::memcpy(to.Row(y), from.Row(y), size_t(to.width) * 4);
}

}
