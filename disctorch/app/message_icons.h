#pragma once

#include "mymessagedlg.h"

#include "platform/ui/draw/bitmap.h"

namespace disctorch {

// 60 by 85 pixels.
ui::TBitmap PictureOf(MessageIcon icon);

}
