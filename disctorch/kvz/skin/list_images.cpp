#include "list_images.h"

#include "platform/ui/draw/picture_effects.h"

namespace disctorch {

using namespace ui;

void DrawImage(TCanvas& canvas, TPoint place, const TImageList& images, const TImageList* masks, int index,
    TColor blend, bool enabled)
{
    if (masks) {
        TImageList one(nullptr, images.Width(), images.Height());
        TBitmap const picture = WithMask(images[index], (*masks)[index]);
        one.Add(enabled ? picture : Greyed(picture));
        DrawImage(canvas, place, one, nullptr, 0, blend);
    } else if (blend == clNone)
        images.Draw(canvas, place.x, place.y, index, enabled);
    else
        images.DrawBlended(canvas, place.x, place.y, index, blend);
}

}
