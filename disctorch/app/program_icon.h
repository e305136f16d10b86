#pragma once

#include "platform/ui/draw/bitmap.h"

namespace disctorch {

// A disc, 128 by 128 pixels, which desktops show in the sizes that they need.
ui::TBitmap ProgramIcon();

}
