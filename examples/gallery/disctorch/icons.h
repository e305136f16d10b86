#pragma once

#include "platform/ui/draw/bitmap.h"

namespace gallery {

enum Kind { kFolder, kPicture, kFile };

// Sheets with a mark for their kind, and a folder.
ui::TBitmap Icon(int size, Kind kind);

}
