#pragma once

#include "platform/media/pixels.h"

namespace images {

// Softens a picture whose colours are multiplied by its alpha; the radius is in pixels. The result may be the picture
// itself.
void Blur(const media::PixelView& picture, double radius, const media::PixelTarget& result);

}
