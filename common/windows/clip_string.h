#pragma once
// Texts cut to the room that there is for them. Widths are those of the canvas's font.

#include "platform/ui/core/strings.h"
#include "platform/ui/draw/canvas.h"

namespace KIVUTILS {

// One line. What does not fit ends in "..."; where even that has no room, the first letter and as many dots as fit.
std::string ClipString(std::string_view text, const ui::TCanvas& canvas, int width);
// Adds lines that end at spaces, or inside a word that is too long, until the list has as many as it may; the last one
// is cut like a single line. Below 2 there is no limit.
void ClipString(ui::TStringList& lines, std::string_view text, const ui::TCanvas& canvas, int width, int most_lines);
// How many lines the text fills when they end anywhere; no more than most_lines, where that is above 0.
int ClipString(std::string_view text, const ui::TCanvas& canvas, int width, int most_lines);

}
