#pragma once

#include "platform/ui/draw/canvas.h"

#include <string_view>
#include <vector>

namespace ui {

// One line of a text as it is shown. Places count letters from the start of the text.
struct TextLine {
    int begin;
    std::vector<TLetterSpan> letters;

    int End() const { return begin + static_cast<int>(letters.size()); }
    int Width() const;
    int X(int place) const; // as far as the line reaches
    int PlaceAt(int x) const; // the nearest gap between letters
    bool RunsLeftwards() const { return X(End()) < X(begin); }
    // Where the letters between two places lie: from left to right, in more than one piece where words of both
    // directions meet.
    std::vector<TLetterSpan> Pieces(int from, int to) const;
};

constexpr int kNoWrap = -1;
// At least one line. With a width, lines also end between words, or inside a word that is wider.
std::vector<TextLine> BreakIntoLines(const TCanvas& canvas, std::u32string_view text, int width = kNoWrap);
// Brings the lines of a text up to another one: only paragraphs that differ are broken again.
void UpdateLines(std::vector<TextLine>& lines, const TCanvas& canvas, std::u32string_view before,
    std::u32string_view text, int width);
// The index of the line that a place is in; the later one where a long line is broken.
int LineOf(const std::vector<TextLine>& lines, int place);

}
