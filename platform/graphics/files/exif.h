#pragma once

#include "platform/graphics/orientation.h"

#include <string_view>

namespace graphics {

// How a photo is turned upright, as its Exif block tells; a TIFF file is such a block itself. Normal when it does not
// say.
Orientation ExifOrientation(std::string_view block);

}
