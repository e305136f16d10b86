#pragma once

#include "platform/graphics/orientation.h"

#include <string_view>

namespace graphics {

// How a photo is turned upright, as its Exif block tells. Normal when it does not say.
Orientation ExifOrientation(std::string_view block);
// Whether the colours are those of Adobe RGB. Cameras that are set to it say so here, and mostly nowhere else.
bool ExifTellsAdobeRgb(std::string_view block);

}
