#include "orientation.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace graphics {

void Reorient(const PixelView& picture, Orientation orientation, const PixelTarget& target)
{
    // Where the target's top left pixel comes from, and the steps to its right and lower neighbours.
    using enum Orientation;
    bool const from_right = orientation == FlipHorizontal || orientation == Rotate180 || orientation == Transverse ||
        orientation == Rotate270;
    bool const from_bottom =
        orientation == Rotate180 || orientation == FlipVertical || orientation == Rotate90 || orientation == Transverse;
    const uint8_t* const corner =
        picture.Row(from_bottom ? picture.height - 1 : 0) + (from_right ? (picture.width - 1) * ptrdiff_t(4) : 0);
    ptrdiff_t right = from_right ? -4 : 4;
    ptrdiff_t down = from_bottom ? -picture.stride : picture.stride;
    if (SwapsSides(orientation))
        std::swap(right, down);

    // Small tiles keep the rows that are read and written in the processor's cache.
    constexpr int32_t kTile = 32;
    for (int32_t top = 0; top < target.height; top += kTile) {
        for (int32_t left = 0; left < target.width; left += kTile) {
            int32_t const end = std::min(left + kTile, target.width);
            for (int32_t y = top; y < std::min(top + kTile, target.height); y++) {
                const uint8_t* from = corner + y * down + left * right;
                uint8_t* to = target.Row(y) + left * 4;
                for (int32_t x = left; x < end; x++, from += right, to += 4)
                    std::memcpy(to, from, 4);
            }
        }
    }
}

}
