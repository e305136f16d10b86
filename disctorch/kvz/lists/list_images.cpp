/*
 * Draws one picture of an image list, thinned by its mask when a second list holds one of the same
 * size. The masked copy goes into a list of its own, and DrawImage calls itself on that without
 * masks, so both ways end in the same two drawing calls.
 */
#include "list_images.h"

namespace disctorch {

using namespace ui;

namespace {

TBitmap Masked(const TBitmap& picture, const TBitmap& mask)
{
    TBitmap result = picture;
    for (int y = 0; y < picture.Height(); y++) {
        uint32_t* const row = result.Row(y);
        for (int x = 0; x < picture.Width(); x++) {
            uint32_t const weight = mask.Pixel(x, y) & 255;
            uint32_t pixel = 0;
            // Scales the four bytes apart, the top one included, rounding down: a byte of 200
            // under a weight of 128 becomes 25600 / 255 = 100.
            for (int shift = 0; shift < 32; shift += 8)
                pixel |= (row[x] >> shift & 255) * weight / 255 << shift;
            row[x] = pixel;
        }
    }
    return result;
}

}

void DrawImage(
    TCanvas& canvas, TPoint place, const TImageList& images, const TImageList* masks, int index, TColor blend)
{
    // Masked reads the mask at the picture's own coordinates, so a mask of another size is passed
    // over and the picture is drawn whole.
    if (masks && (*masks)[index].Size() == images[index].Size()) {
        TImageList one(nullptr, images.Width(), images.Height());
        one.Add(Masked(images[index], (*masks)[index]));
        DrawImage(canvas, place, one, nullptr, 0, blend);
    } else if (blend == clNone)
        images.Draw(canvas, place.x, place.y, index);
    else
        images.DrawBlended(canvas, place.x, place.y, index, blend);
}

}
