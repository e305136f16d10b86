#pragma once

#include "pixels.h"

namespace graphics {

// Softens a picture whose colours are multiplied by its alpha; the radius is in pixels. The result may be the picture
// itself.
void Blur(const PixelView& picture, double radius, const PixelTarget& result);

}
