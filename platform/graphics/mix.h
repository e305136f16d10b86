#pragma once
// Mixing pictures with premultiplied alpha. A weight of 0 is the first, of kWhole the second picture.

#include "pixels.h"

namespace graphics {

inline constexpr int kWhole = 256;

// All three pictures have the same size.
void Mix(const PixelView& from, const PixelView& to, int weight, const PixelTarget& result);
void MixBytes(const uint8_t* from, const uint8_t* to, int weight, int32_t count, uint8_t* result);
// Each pixel by its own weight.
void MixRow(const uint8_t* from, const uint8_t* to, const uint16_t* weights, int32_t width, uint8_t* result);
// Blends a row over another ("source over"), each pixel with its own weight.
void BlendRow(const uint8_t* upper, const uint16_t* weights, int32_t width, uint8_t* lower);

// Moves the colours, not the alpha, towards 0xRRGGBB.
void TintRow(uint8_t* row, int32_t width, uint32_t color, int weight);
// Moves each pixel's colours towards black by its own weight.
void ShadeRow(uint8_t* row, const uint16_t* weights, int32_t width);

}
