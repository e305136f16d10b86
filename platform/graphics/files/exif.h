#pragma once

#include "files.h"

#include "platform/graphics/orientation.h"

#include <istream>
#include <optional>
#include <string_view>

namespace graphics {

// How a photo is turned upright, as its Exif block tells; a TIFF file is such a block itself. Normal when it does not
// say.
Orientation ExifOrientation(std::string_view block);
// As the picture of a TIFF file is seen upright. Only its directory is read, wherever in the file it lies.
std::optional<Size> SizeOfTiff(std::istream& file);

}
