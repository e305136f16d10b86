#pragma once

#include "platform/media/data.h"

namespace images {

// The eight ways a picture can lie, numbered as cameras do: where its first row and its first column are seen.
enum class Lies {
    Upright = 1, // row at the top, column on the left
    Mirrored = 2, // top, right
    UpsideDown = 3, // bottom, right
    Flipped = 4, // bottom, left
    SidewaysMirrored = 5, // left, top
    OnItsLeft = 6, // right, top
    SidewaysFlipped = 7, // right, bottom
    OnItsRight = 8, // left, bottom
};

constexpr bool IsSideways(Lies lies)
{
    return lies >= Lies::SidewaysMirrored;
}

// The picture as it is seen upright, with its time; nothing when there is no room for it.
ComPtr<IKIVUncompressedVideoFrame> Upright(ComPtr<IKIVUncompressedVideoFrame> picture, Lies lies);

}
