#pragma once
// Changes the size of a picture of 32-bit pixels: every new pixel is the weighted mean of those it covers.

#include "pixels.h"

namespace graphics {

// A part of a picture; edges may lie between pixels, so a slow zoom moves smoothly.
struct PixelWindow {
    double left;
    double top;
    double width;
    double height;
};

// Area takes the exact mean of what a new pixel covers; Linear reaches further and is softer. Both enlarge alike.
enum class Filter { Area, Linear, Cubic };

// Fills the target with the window, which must not be empty.
void Resample(const PixelView& source, const PixelWindow& window, const PixelTarget& target, Filter filter);
// The same for pictures that are opaque or have premultiplied alpha.
void ResamplePremultiplied(
    const PixelView& source, const PixelWindow& window, const PixelTarget& target, Filter filter);

}
