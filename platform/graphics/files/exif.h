#pragma once

#include "platform/graphics/orientation.h"

#include <cstdint>
#include <span>

namespace graphics {

// How the photo is turned upright, told by an "Exif" block; Normal when it does not say.
Orientation ExifOrientation(std::span<const uint8_t> block);

}
