#pragma once
// What the programs' controls draw alike.

#include "platform/ui/draw/canvas.h"

namespace common {

using namespace ui;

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
};

// Draws nothing when the piece is not valid.
void DrawSkinRect(TCanvas& canvas, const TRect& target, const TBitmap& picture, const SkinPiece& piece);

enum TKVZAlignStyle {
    alsNone,
    alsLeftTop,
    alsCenterTop,
    alsRightTop,
    alsLeftCenter,
    alsCenterCenter,
    alsRightCenter,
    alsLeftBottom,
    alsCenterBottom,
    alsRightBottom
};
// One line, placed by the height of the letters. The canvas keeps the font.
void DrawAlignText(
    TCanvas& canvas, std::string_view text, const TRect& rect, const TFont& font, TKVZAlignStyle alignment);

// Dashes with gaps of the same length, the last one whole; solid when the length is below 1. The vertical line is one
// pixel wide, the horizontal one two pixels high.
void DrawDotVertLineRect(TCanvas& canvas, int x, int from, int to, int dash, TColor color);
void DrawDotHorizontLineRect(TCanvas& canvas, int y, int from, int to, int dash, TColor color);

}
