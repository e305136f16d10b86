/*
 * Mixes, blends, tints and shades rows of premultiplied pixels, with weights from 0 to kWhole.
 * MixBytes treats each byte alike, while the other row functions work on whole pixels as 32-bit
 * words with alpha in the top byte. Mix goes row by row, so the strides of its pictures may
 * differ.
 */
#include "mix.h"

#include "pixel_words.h"
#include "platform/base/vectorize.h"

#include <algorithm>
#include <cstring>

namespace graphics {

// The sum is at most 255 * 256 + 128 = 65408, which fits 16 bits. For 100 and 200 at weight 64 it
// is 19200 + 12800 + 128, giving 125.
VECTORIZED void MixBytes(const uint8_t* from, const uint8_t* to, int weight, int32_t count, uint8_t* result)
{
    auto const share = static_cast<uint16_t>(weight);
    auto const rest = static_cast<uint16_t>(kWhole - weight);
    for (int32_t i = 0; i < count; i++)
        result[i] = static_cast<uint8_t>(static_cast<uint16_t>(from[i] * rest + to[i] * share + 128) >> 8);
}

void Mix(const PixelView& from, const PixelView& to, int weight, const PixelTarget& result)
{
    for (int32_t y = 0; y < result.height; y++)
        MixBytes(from.Row(y), to.Row(y), weight, result.width * 4, result.Row(y));
}

VECTORIZED void MixRow(const uint8_t* from, const uint8_t* to, const uint16_t* weights, int32_t width, uint8_t* result)
{
    auto const* const first = reinterpret_cast<const PixelWord*>(from);
    auto const* const second = reinterpret_cast<const PixelWord*>(to);
    auto* const mixed = reinterpret_cast<PixelWord*>(result);
    for (int32_t x = 0; x < width; x++)
        mixed[x] = MixPixels(first[x], second[x], weights[x]);
}

VECTORIZED void BlendRow(const uint8_t* upper, const uint16_t* weights, int32_t width, uint8_t* lower)
{
    auto const* const above = reinterpret_cast<const PixelWord*>(upper);
    auto* const below = reinterpret_cast<PixelWord*>(lower);
    for (int32_t x = 0; x < width; x++) {
        uint32_t const seen = MixPixels(0, above[x], weights[x]);
        // Taken after weighting, so a faint upper pixel hides less of the lower one.
        uint32_t const through = 255 - (seen >> 24);
        below[x] = seen + ScalePixel(below[x], through);
    }
}

VECTORIZED void TintRow(uint8_t* row, int32_t width, uint32_t color, int weight)
{
    auto* const pixels = reinterpret_cast<PixelWord*>(row);
    for (int32_t x = 0; x < width; x++) {
        uint32_t const alpha = pixels[x] >> 24;
        // The colour is made opaque and then scaled to the pixel's own alpha. Both sides of the
        // mix thus have equal alpha and stay premultiplied.
        pixels[x] = MixPixels(pixels[x], ScalePixel(color | 0xFF000000, alpha), weight);
    }
}

VECTORIZED void ShadeRow(uint8_t* row, const uint16_t* weights, int32_t width)
{
    auto* const pixels = reinterpret_cast<PixelWord*>(row);
    for (int32_t x = 0; x < width; x++)
        pixels[x] = MixPixels(pixels[x], pixels[x] & 0xFF000000, weights[x]);
}

}
