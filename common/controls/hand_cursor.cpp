/*
 * Draws the open and the closed hand from the same rounded shapes; closing only lets the fingers
 * begin five pixels lower.
 */
#include "hand_cursor.h"

#include "platform/ui/draw/smooth.h"

namespace common {

using namespace ui;

// Four fingers and a thumb on a palm; their outline is one.
TCursorPicture HandCursor(bool closed)
{
    constexpr int kSize = 24;
    TCursorPicture cursor{TBitmap(kSize, kSize), {kSize / 2, kSize / 2}};
    TCanvas canvas(cursor.picture);
    TSmoothCanvas smooth(canvas);
    for (int finger = 0; finger < 4; finger++) {
        // The outer fingers are shorter by 1.5: the tops of an open hand lie at 4.5, 3, 3 and 4.5.
        double const left = 7 + finger * 3.2, top = (closed ? 8 : 3) + (finger == 0 || finger == 3 ? 1.5 : 0);
        smooth.RoundRect({left, top, left + 3, 16}, 1.5);
    }
    smooth.RoundRect({3.5, 11, 7.5, 16}, 2).RoundRect({6, 12, 20, 21}, 4);
    smooth.Stroke(Hex(0x24292f), 2.4).Fill(clWhite);
    return cursor;
}

}
