#pragma once

#include "platform/graphics/orientation.h"
#include "platform/media/data.h"

namespace images {

// The picture as it is seen upright, with its time; nothing when there is no room for it.
ComPtr<IKIVUncompressedVideoFrame> TurnUpright(
    ComPtr<IKIVUncompressedVideoFrame> picture, graphics::Orientation orientation);

}
