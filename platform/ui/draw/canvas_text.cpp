/*
 * Measures and draws text in the canvas's font. Each call describes what it needs as a wish, and
 * Shape turns that into a shaped text that gives the size and does the drawing. Both TextOut and
 * TextRect end in DrawText, which clips, places and turns.
 */
#include "text.h"

#include <numbers>

namespace ui {
namespace {

ShapedText::Wish WishFor(const TFont& font, std::string_view text, int width, int height, const TTextLayout& layout)
{
    ShapedText::Wish wish{std::string(text), font};
    wish.lines = true;
    wish.mnemonic = layout.mnemonic;
    wish.ellipsis = layout.ellipsis;
    // Only these two need the width; a negative one counts as 0.
    if (layout.wrap || layout.ellipsis)
        wish.width = std::clamp(width, 0, 1 << 20);
    // Whole lines that fit, at least one: 40 pixels at a line height of 13 give 3.
    if (layout.wrap && layout.ellipsis)
        wish.room = std::max(height / Shape({"", font})->LineHeight(), 1);
    return wish;
}

void DrawText(const TCanvas& canvas, const ShapedText& text, TPoint place, const TRect& clip, TAlignment alignment,
    TTextTurn turn = ttNone)
{
    if (clip.Empty())
        return;
    Cairo const cairo = DrawOn(canvas, clip);
    SetColor(cairo.get(), canvas.Font.color);
    // Moving before turning makes the place the pivot. The y axis points down, so the negative
    // angle reads upwards.
    cairo_translate(cairo.get(), place.x, place.y);
    if (turn != ttNone)
        cairo_rotate(cairo.get(), std::numbers::pi / 2 * (turn == ttUp ? -1 : 1));
    text.Draw(cairo.get(), alignment);
}

}

TSize TCanvas::TextExtent(std::string_view text) const
{
    return Shape({std::string(text), Font})->Size();
}

// Adds up widths, not positions, so the places grow in right-to-left words too: spans from 12 to 5
// and 5 to 0 give 0, 7, 12.
std::vector<int> TCanvas::LetterPlaces(std::string_view text) const
{
    std::vector<int> places{0};
    for (const TLetterSpan& letter : LetterSpans(text))
        places.push_back(places.back() + letter.Width());
    return places;
}

std::vector<TLetterSpan> TCanvas::LetterSpans(std::string_view text) const
{
    return Shape({std::string(text), Font})->LetterSpans();
}

TSize TCanvas::LayoutExtent(std::string_view text, int width, const TTextLayout& layout) const
{
    constexpr int kAnyHeight = 1 << 24;
    return Shape(WishFor(Font, text, width, kAnyHeight, layout))->Size();
}

void TCanvas::TextOut(int x, int y, std::string_view text, TTextTurn turn)
{
    auto const shaped = Shape({std::string(text), Font});
    auto const [width, height] = shaped->Size();
    // Slanted letters lean out of their box.
    TRect const box = turn == ttNone ? TRect{x, y, x + width, y + height}
        : turn == ttUp               ? TRect{x, y - width, x + height, y}
                                     : TRect{x - height, y, x, y + width};
    // Text of 50 by 12 turned up at (100, 80) has the box (100, 30, 112, 80); the clip reaches 12
    // pixels further on each side.
    DrawText(*this, *shaped, {x, y}, Clip() & box.Inset(-height), taLeftJustify, turn);
}

void TCanvas::TextRect(const TRect& rect, std::string_view text, const TTextLayout& layout)
{
    auto const shaped = Shape(WishFor(Font, text, rect.Width(), rect.Height(), layout));
    // Negative when the text is larger: 130 pixels centred in 100 start at -15, and the clip cuts
    // both ends.
    TSize const free{rect.Width() - shaped->Size().width, rect.Height() - shaped->Size().height};
    int const right = layout.horizontal == taLeftJustify ? 0
        : layout.horizontal == taCenter                  ? free.width / 2
                                                         : free.width;
    int const down = layout.vertical == taAlignTop ? 0
        : layout.vertical == taVerticalCenter      ? free.height / 2
                                                   : free.height;
    DrawText(*this, *shaped, rect.TopLeft() + TPoint{right, down}, Clip() & rect, layout.horizontal);
}

}
