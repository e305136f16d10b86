#pragma once

#include "pixels.h"

namespace graphics {

// What shows a picture upright, numbered as in a photo's EXIF data. Rotations are clockwise.
enum class Orientation {
    Normal = 1,
    FlipHorizontal = 2,
    Rotate180 = 3,
    FlipVertical = 4,
    Transpose = 5,
    Rotate90 = 6,
    Transverse = 7,
    Rotate270 = 8,
};

// Whether width and height change places.
constexpr bool SwapsSides(Orientation orientation)
{
    return orientation >= Orientation::Transpose;
}

// The target has the size that the picture has afterwards.
void Reorient(const PixelView& picture, Orientation orientation, const PixelTarget& target);

}
