#pragma once
// Pictures made from others.

#include "bitmap.h"
#include "color.h"

namespace ui {

// Pixels of one colour become see-through.
TBitmap WithoutColor(const TBitmap& picture, TColor transparent);
TBitmap WithoutCornerColor(const TBitmap& picture); // that of the lower left pixel
// Seen as far as a grey mask is light: white shows the picture, black nothing. A mask of another size changes nothing.
TBitmap WithMask(const TBitmap& picture, const TBitmap& mask);
TBitmap Greyed(const TBitmap& picture, int percent = 100);

}
