/*
 * Draws small icons from rounded rectangles placed on a grid of 16 units, later shapes covering
 * earlier ones, so one set of coordinates serves any size.
 */
#include "icons.h"

#include "platform/ui/draw/smooth.h"

namespace gallery {

using namespace ui;

TBitmap Icon(int size, Kind kind)
{
    TBitmap icon(size, size);
    TCanvas canvas(icon);
    TSmoothCanvas smooth(canvas);
    // At size 32 a unit is 2 pixels, so the sheet spans 6 to 26 across.
    double const unit = size / 16.0;
    if (kind == kFolder) {
        smooth.RoundRect({unit, 3 * unit, 8 * unit, 9 * unit}, unit).Fill(Hex(0xD99A2B)).NewPath();
        smooth.RoundRect({unit, 5 * unit, 15 * unit, 14 * unit}, unit).Fill(Hex(0xF2C14E));
        return icon;
    }
    smooth.RoundRect({3 * unit, unit, 13 * unit, 15 * unit}, unit).Fill(clWhite).Stroke(Hex(0x8A93A0), 1).NewPath();
    if (kind == kPicture)
        smooth.RoundRect({5 * unit, 4 * unit, 11 * unit, 9 * unit}, 0).Fill(Hex(0x5FA8D3));
    else
        smooth.RoundRect({5 * unit, 4 * unit, 11 * unit, 5 * unit}, 0).Fill(Hex(0xB7BEC8));
    return icon;
}

}
