#pragma once
// Arithmetic on whole pixels. Two of the four channels are worked on at once, in the lower and the upper half of a
// word; loops over these functions become wide instructions.

#include <cstdint>

namespace graphics {

// A pixel as one word, wherever it lies.
using PixelWord [[gnu::may_alias]] = uint32_t;

inline constexpr uint32_t kHalves = 0x00FF00FF;

// Both halves times share / 255, rounded.
inline uint32_t ScaleHalves(uint32_t halves, uint32_t share)
{
    uint32_t const product = halves * share + 0x00800080;
    return (product + (product >> 8 & kHalves)) >> 8 & kHalves;
}

// All channels times share / 255.
inline uint32_t ScalePixel(uint32_t pixel, uint32_t share)
{
    return ScaleHalves(pixel & kHalves, share) | ScaleHalves(pixel >> 8 & kHalves, share) << 8;
}

// Between two pixels: a weight of 0 is the first, of 256 the second.
inline uint32_t MixPixels(uint32_t from, uint32_t to, uint32_t weight)
{
    uint32_t const rest = 256 - weight;
    uint32_t const even = (from & kHalves) * rest + (to & kHalves) * weight + 0x00800080;
    uint32_t const odd = (from >> 8 & kHalves) * rest + (to >> 8 & kHalves) * weight + 0x00800080;
    return (even >> 8 & kHalves) | (odd & ~kHalves);
}

}
