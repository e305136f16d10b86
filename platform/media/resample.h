#pragma once
// Changes the size of a picture of 32-bit pixels: every new pixel is the weighted mean of those it covers.

#include <cstddef>
#include <cstdint>

namespace media {

struct PixelView {
    const uint8_t* pixels;
    ptrdiff_t stride;
    int32_t width;
    int32_t height;
};

struct PixelTarget {
    uint8_t* pixels;
    ptrdiff_t stride;
    int32_t width;
    int32_t height;
};

// A part of a picture; edges may lie between pixels, so a slow zoom moves smoothly.
struct PixelWindow {
    double left;
    double top;
    double width;
    double height;
};

enum class Filter { Linear, Cubic };

// Fills the target with the window, which must not be empty.
void Resample(const PixelView& source, const PixelWindow& window, const PixelTarget& target, Filter filter);

bool IsOpaque(const PixelView& source);

}
