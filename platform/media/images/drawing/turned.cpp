/*
 * Makes an upright copy of a picture that was stored turned or mirrored. All eight cases come down
 * to one starting corner and two byte steps through the old pixels, so a single loop serves them
 * all.
 */
#include "turned.h"

#include "platform/media/pixels.h"

#include <algorithm>
#include <cstring>

namespace images {

ComPtr<IKIVUncompressedVideoFrame> Upright(ComPtr<IKIVUncompressedVideoFrame> picture, Lies lies)
{
    // An upright picture comes back as the same object, not as a copy.
    if (!picture || lies == Lies::Upright)
        return picture;
    int32_t width = picture->Width(), height = picture->Height();
    int32_t aspect_x = picture->AspectRatioX(), aspect_y = picture->AspectRatioY();
    // A sideways picture of 640 x 480 becomes 480 x 640, and its aspect turns with it.
    if (IsSideways(lies)) {
        std::swap(width, height);
        std::swap(aspect_x, aspect_y);
    }
    auto turned = media::MakeFrame(width, height, aspect_x, aspect_y);
    if (!turned)
        return nullptr;
    media::CopyTime(*picture, *turned);

    // Where the upright picture's top left pixel lies, and the steps to its right and lower neighbours.
    using enum Lies;
    media::PixelView const old = media::View(*picture);
    bool const from_right = lies == Mirrored || lies == UpsideDown || lies == SidewaysFlipped || lies == OnItsRight;
    bool const from_bottom = lies == UpsideDown || lies == Flipped || lies == OnItsLeft || lies == SidewaysFlipped;
    const uint8_t* const corner =
        old.Row(from_bottom ? old.height - 1 : 0) + (from_right ? (old.width - 1) * ptrdiff_t(4) : 0);
    ptrdiff_t right = from_right ? -4 : 4;
    ptrdiff_t down = from_bottom ? -old.stride : old.stride;
    // For OnItsLeft the corner is the old bottom left pixel. After the swap, a step to the right
    // climbs one old row and a step down moves one old pixel to the right.
    if (IsSideways(lies))
        std::swap(right, down);

    // Small tiles keep the rows that are read and written in the processor's cache.
    constexpr int32_t kTile = 32;
    media::PixelTarget const target = media::Target(*turned);
    for (int32_t top = 0; top < height; top += kTile) {
        for (int32_t left = 0; left < width; left += kTile) {
            // Tiles at the right and lower edges are cut short where the size is no multiple of
            // 32.
            int32_t const end = std::min(left + kTile, width);
            for (int32_t y = top; y < std::min(top + kTile, height); y++) {
                const uint8_t* from = corner + y * down + left * right;
                uint8_t* to = target.Row(y) + left * 4;
                for (int32_t x = left; x < end; x++, from += right, to += 4)
                    std::memcpy(to, from, 4);
            }
        }
    }
    return turned;
}

}
