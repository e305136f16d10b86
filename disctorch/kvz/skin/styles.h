#pragma once
// What the controls without a skin have in common.

#include "common/controls/drawing.h"

namespace disctorch {

using namespace ui;

using common::DrawFlatBorder;
using common::DrawSunkenFrame;
using common::IsCutOff;
using common::TKVZBorderStyle;
using enum common::TKVZBorderStyle;
enum TKVZPositionImage { sLeft, sRight, sTop, sBottom };
enum TKVZPositionCaption { pLeft, pRight, pCenter };

// One colour, or with a gradient from the first at the top to the second.
void FillFace(TCanvas& canvas, const TRect& rect, TColor from, TColor to, bool gradient);

// Of an arrow or a thumb. The colour inside is clNone where a gradient shows.
void DrawPartBorder(
    TCanvas& canvas, const TRect& rect, TKVZBorderStyle style, bool active, bool down, TColor border, TColor inside);

// Text in the canvas's font. With a second colour it looks pressed into its ground.
void DrawEmbossed(TCanvas& canvas, const TRect& rect, std::string_view text, const TTextLayout& layout, TColor color,
    TColor embossing);

}
