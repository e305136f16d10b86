#pragma once

#include "platform/ui/draw/image_list.h"

namespace disctorch {

// Draws a picture of a list, half of it in the colour blend unless that is clNone. With masks, which may be none, the
// blue of the mask of the same number says how much of each pixel shows. Disabled pictures are grey, and without masks
// half see-through.
void DrawImage(ui::TCanvas& canvas, ui::TPoint place, const ui::TImageList& images, const ui::TImageList* masks,
    int index, ui::TColor blend = ui::clNone, bool enabled = true);

}
