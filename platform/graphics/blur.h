#pragma once

#include "pixels.h"

namespace graphics {

// Blurs a picture with premultiplied alpha; the radius is in pixels. The result may be the picture itself.
void Blur(const PixelView& picture, double radius, const PixelTarget& result);

}
