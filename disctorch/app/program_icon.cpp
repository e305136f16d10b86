/*
 * Paints the picture from back to front, each shape over the last: a blue disc, two translucent
 * white wedges opposite each other, a white circle, and a smaller blue one in its middle.
 */
#include "program_icon.h"

#include "platform/ui/draw/smooth.h"

namespace disctorch {

using namespace ui;

TBitmap ProgramIcon()
{
    constexpr TColor kBlue = Hex(0x2563EB);
    constexpr TPointF kCentre{64, 64};
    TBitmap picture(128, 128);
    TCanvas canvas(picture);
    TSmoothCanvas drawing(canvas);
    drawing.Ellipse({4, 4, 124, 124}).Fill(kBlue).NewPath();
    // Two reflections, and the ring around the hole.
    drawing.Pie(kCentre, 60, 20, 70).Pie(kCentre, 60, 200, 250).Fill(clWhite, 90).NewPath();
    drawing.Ellipse({40, 40, 88, 88}).Fill(clWhite).NewPath();
    drawing.Ellipse({56, 56, 72, 72}).Fill(kBlue);
    return picture;
}

}
