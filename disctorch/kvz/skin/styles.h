#pragma once
// What the controls without a skin have in common.

#include "common/controls/drawing.h"

namespace disctorch {

using namespace ui;

using common::DrawFlatBorder;
using common::TKVZBorderStyle;
using enum common::TKVZBorderStyle;
enum TKVZPositionImage { sLeft, sRight, sTop, sBottom };
enum TKVZPositionCaption { pLeft, pRight, pCenter };

// One colour, or with a gradient from the first at the top to the second.
void FillFace(TCanvas& canvas, const TRect& rect, TColor from, TColor to, bool gradient);

// Text in the canvas's font. With a second colour it looks pressed into its ground.
void DrawEmbossed(TCanvas& canvas, const TRect& rect, std::string_view text, const TTextLayout& layout, TColor color,
    TColor embossing);

}
