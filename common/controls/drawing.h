#pragma once
// What the programs' controls draw alike.

#include "platform/ui/pack/skin_piece.h"

namespace common {

using namespace ui;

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

enum TKVZBorderStyle { sRect3D, sFlatRect, sFlatRoundRect };
inline constexpr int kRoundBorder = 5; // the diameter of the corners
// A line around what is there already, whose corners it cuts when they are round.
void DrawFlatBorder(TCanvas& canvas, const TRect& rect, TKVZBorderStyle style, TColor color);
bool IsCutOff(TPoint point, const TRect& rect, TKVZBorderStyle style); // in such a corner

// A frame like FrameRect's, whose top right corner belongs to the light side.
void DrawSunkenFrame(TCanvas& canvas, const TRect& rect, TColor left_and_top, TColor right_and_bottom);

// A part of a picture, stretched over the target. Pixels of the key colour are see-through.
void DrawCutOut(TCanvas& canvas, const TRect& target, const TBitmap& picture, const TRect& part, TColor key);

}
