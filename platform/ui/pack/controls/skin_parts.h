#pragma once

#include "platform/ui/pack/controls/parts.h"
#include "platform/ui/pack/skin_control.h"

namespace ui {

using TspSkinPartsControl = PartsControl<TspSkinCustomControl>;

// The look without a skin.
void DrawPlainFace(TCanvas& canvas, const TRect& rect, TSkinState state, bool focused = false);

enum TArrow { arUp, arRight, arDown, arLeft };
void DrawArrow(TCanvas& canvas, const TRect& rect, TArrow arrow, TColor color);
// For a box of 13 pixels a side, whose top left is given.
void DrawTick(TCanvas& canvas, TPoint box, TColor color);

}
