#pragma once

#include "platform/ui/draw/bitmap.h"

#include <string>

namespace ui {

// Draws the icon that desktops know by this name; nothing for names that are not known here.
TBitmap DrawIcon(const std::string& name, int size);

}
