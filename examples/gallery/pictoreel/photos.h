#pragma once

#include "platform/ui/draw/bitmap.h"

namespace gallery {

inline constexpr int kPhotos = 5;

// A small landscape, another one for each number.
ui::TBitmap Photo(int number, ui::TSize size);

}
