#pragma once

#include "platform/graphics/files/files.h"

namespace images {

// Not one that is damaged, meant for other pictures, or the screen's own.
bool HasUsefulProfile(const graphics::Colors& colors);
// Gives a picture the colours of a common screen (sRGB), as a useful profile or the name of its space says. Inks are
// always turned into colours, and alpha stays.
void ToScreenColors(const graphics::PixelTarget& picture, const graphics::Colors& colors);

}
