#pragma once
// Views of pictures of 32-bit pixels, from the top row to the bottom one whichever lies first in memory. In a word a
// pixel is 0xAARRGGBB.

#include <cstddef>
#include <cstdint>

namespace graphics {

struct PixelView {
    const uint8_t* pixels;
    ptrdiff_t stride;
    int32_t width;
    int32_t height;

    const uint8_t* Row(int32_t y) const { return pixels + y * stride; }
};

struct PixelTarget {
    uint8_t* pixels;
    ptrdiff_t stride;
    int32_t width;
    int32_t height;

    uint8_t* Row(int32_t y) const { return pixels + y * stride; }
    operator PixelView() const { return {pixels, stride, width, height}; }
};

void Fill(const PixelTarget& target, uint32_t pixel);
// Both have the same size.
void Copy(const PixelView& from, const PixelTarget& to);

bool IsOpaque(const PixelView& picture);

// Turns straight alpha into premultiplied alpha and back. Whatever mixes neighbouring pixels needs premultiplied ones,
// or the colours of transparent pixels bleed into the visible ones.
void Premultiply(const PixelTarget& picture);
void Unpremultiply(const PixelTarget& picture);

}
