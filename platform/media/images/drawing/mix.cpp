/*
 * Blends rows of four-byte pixels by whole-number weights, in plain loops that suit vector
 * instructions. Mix uses one weight for the whole picture and treats colour and alpha bytes alike,
 * while the row functions mostly take a weight for each pixel. LayRow, TintRow and ShadeRow count
 * on colours already multiplied by alpha.
 */
#include "mix.h"

#include "platform/media/pixel_words.h"
#include "platform/media/vectorize.h"

#include <algorithm>
#include <cstring>

namespace images {

MEDIA_VECTORIZED void MixBytes(const uint8_t* from, const uint8_t* to, int weight, int32_t count, uint8_t* result)
{
    // Both shares fit 16 bits, and so does the sum: 255 * 256 + 128 is 65408. Adding 128 rounds:
    // 100 and 200 with shares 192 and 64 give 32128 >> 8, which is 125.
    auto const share = static_cast<uint16_t>(weight);
    auto const rest = static_cast<uint16_t>(kWhole - weight);
    for (int32_t i = 0; i < count; i++)
        result[i] = static_cast<uint8_t>(static_cast<uint16_t>(from[i] * rest + to[i] * share + 128) >> 8);
}

void Mix(const media::PixelView& from, const media::PixelView& to, int weight, const media::PixelTarget& result)
{
    for (int32_t y = 0; y < result.height; y++)
        MixBytes(from.Row(y), to.Row(y), weight, result.width * 4, result.Row(y));
}

MEDIA_VECTORIZED void MixRow(
    const uint8_t* from, const uint8_t* to, const uint16_t* weights, int32_t width, uint8_t* result)
{
    auto const* const first = reinterpret_cast<const media::PixelWord*>(from);
    auto const* const second = reinterpret_cast<const media::PixelWord*>(to);
    auto* const mixed = reinterpret_cast<media::PixelWord*>(result);
    for (int32_t x = 0; x < width; x++)
        mixed[x] = media::MixPixels(first[x], second[x], weights[x]);
}

MEDIA_VECTORIZED void LayRow(const uint8_t* upper, const uint16_t* weights, int32_t width, uint8_t* lower)
{
    auto const* const above = reinterpret_cast<const media::PixelWord*>(upper);
    auto* const below = reinterpret_cast<media::PixelWord*>(lower);
    for (int32_t x = 0; x < width; x++) {
        // Mixing with 0 fades colour and alpha together, so the faded pixel is still
        // premultiplied. Only then does its alpha tell how much of the lower pixel shows through,
        // and the two parts can be added without one byte spilling into the next.
        uint32_t const seen = media::MixPixels(0, above[x], weights[x]);
        uint32_t const through = 255 - (seen >> 24);
        below[x] = seen + media::ShareOfPixel(below[x], through);
    }
}

MEDIA_VECTORIZED void TintRow(uint8_t* row, int32_t width, uint32_t color, int weight)
{
    auto* const pixels = reinterpret_cast<media::PixelWord*>(row);
    for (int32_t x = 0; x < width; x++) {
        uint32_t const alpha = pixels[x] >> 24;
        // The tint takes on the pixel's own alpha first, so transparent places stay transparent
        // and edges keep their softness.
        pixels[x] = media::MixPixels(pixels[x], media::ShareOfPixel(color | 0xFF000000, alpha), weight);
    }
}

MEDIA_VECTORIZED void ShadeRow(uint8_t* row, const uint16_t* weights, int32_t width)
{
    auto* const pixels = reinterpret_cast<media::PixelWord*>(row);
    // The goal is black with the same alpha, so shading darkens without making anything more or
    // less transparent.
    for (int32_t x = 0; x < width; x++)
        pixels[x] = media::MixPixels(pixels[x], pixels[x] & 0xFF000000, weights[x]);
}

void Fill(const media::PixelTarget& target, uint32_t pixel)
{
    for (int32_t y = 0; y < target.height; y++)
        std::fill_n(reinterpret_cast<media::PixelWord*>(target.Row(y)), target.width, pixel);
}

void Copy(const media::PixelView& from, const media::PixelTarget& to)
{
    // Row by row, because the two pictures may have different strides; they must not overlap.
    for (int32_t y = 0; y < to.height; y++)
        std::memcpy(to.Row(y), from.Row(y), size_t(to.width) * 4);
}

}
