#pragma once

#include "platform/media/images/drawing/turned.h"

#include <cstdint>
#include <span>

namespace images {

// How the camera was held, told by an "Exif" block; upright when it does not say.
Lies ExifOrientation(std::span<const uint8_t> block);

}
