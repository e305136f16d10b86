#pragma once

#include "platform/ui/draw/canvas.h"

namespace ui {

// A piece of a skin picture that fits any size: its corners keep theirs, its edges stretch along, its middle both ways.
// All places but the first count from the piece's own corner.
struct SkinPiece {
    TRect place; // in the picture
    TRect client; // the middle
    TPoint left_top; // where the corners end
    TPoint right_top;
    TPoint left_bottom;
    TPoint right_bottom;

    // With straight cuts through two points.
    static SkinPiece Cut(const TRect& place, TPoint left_top, TPoint right_bottom);
    // Whether all lies inside the piece.
    bool Valid() const;
    // What the frame leaves free when the piece fills the target.
    TRect ClientIn(const TRect& target) const;
    // What the corners leave free, which may be less.
    TRect BetweenCorners(const TRect& target) const { return Cut(place, left_top, right_bottom).ClientIn(target); }
};

// Draws nothing when the piece is not valid.
void DrawSkinRect(TCanvas& canvas, const TRect& target, const TBitmap& picture, const SkinPiece& piece);

}
