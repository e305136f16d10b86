/*
 * Draws text, dashes, borders and cut-out pictures straight onto a canvas that the caller passes
 * in. The functions keep no state between calls. The round border and the test for its corners
 * share one diameter, so that a control is hit just where it is seen.
 */
#include "drawing.h"

#include "platform/ui/draw/region.h"

#include <cstdlib>

namespace common {
namespace {

// Calls `draw` with the begin and the end of each dash.
template <class Draw>
void Dash(int from, int to, int dash, Draw draw)
{
    // A length of 0 would never advance the loop. From 0 to 8 with dashes of 3 it draws 0 to 3 and
    // 6 to 9, one past the end; the 64-bit step cannot overflow on the way.
    if (dash < 1)
        draw(from, to);
    else
        for (int64_t begin = from; begin < to; begin += int64_t(2) * dash)
            draw(static_cast<int>(begin), static_cast<int>(begin + dash));
}

}

void DrawAlignText(
    TCanvas& canvas, std::string_view text, const TRect& rect, const TFont& font, TKVZAlignStyle alignment)
{
    constexpr TAlignment kAcross[] = {taLeftJustify, taCenter, taRightJustify};
    // The styles count through a grid of three by three: alsCenterCenter gives cell 4, middle row
    // and middle column. alsNone falls to cell 0, the left top.
    int const cell = std::max(alignment - alsLeftTop, 0);
    int const height = std::abs(font.height);
    TRect room = rect;
    if (cell / 3 == 1)
        room.top += rect.Height() / 2 - height / 2 - 2;
    else if (cell / 3 == 2)
        room.top = rect.bottom - height - 2;
    std::string line(text);
    std::ranges::replace_if(line, [](char letter) { return letter == '\n' || letter == '\r'; }, ' ');
    canvas.Font = font;
    canvas.TextRect(room, line, {kAcross[cell % 3]});
}

void DrawDotVertLineRect(TCanvas& canvas, int x, int from, int to, int dash, TColor color)
{
    Dash(from, to, dash, [&](int begin, int end) { canvas.FillRect({x, begin, x + 1, end}, color); });
}

void DrawDotHorizontLineRect(TCanvas& canvas, int y, int from, int to, int dash, TColor color)
{
    Dash(from, to, dash, [&](int begin, int end) { canvas.FillRect({begin, y, end, y + 2}, color); });
}

void DrawFlatBorder(TCanvas& canvas, const TRect& rect, TKVZBorderStyle style, TColor color)
{
    if (style != sFlatRoundRect)
        return canvas.FrameRect(rect, color);
    // Clearing comes before the line is drawn, or it could take pixels of the line away.
    TRegion const corners = TRegion(rect) - TRegion::Rounded(rect, kRoundBorder);
    for (const TRect& corner : corners.Rects())
        canvas.Clear(corner);
    canvas.RoundRect(rect, kRoundBorder, color, clNone);
}

bool IsCutOff(TPoint point, const TRect& rect, TKVZBorderStyle style)
{
    return style == sFlatRoundRect && !TRegion::Rounded(rect, kRoundBorder).Has(point);
}

void DrawSunkenFrame(TCanvas& canvas, const TRect& rect, TColor left_and_top, TColor right_and_bottom)
{
    canvas.FrameRect(rect, left_and_top, right_and_bottom);
    canvas.SetPixel(rect.right - 1, rect.top, right_and_bottom);
}

void DrawCutOut(TCanvas& canvas, const TRect& target, const TBitmap& picture, const TRect& part, TColor key)
{
    // System colours must become real ones before they can be compared with pixels. Only solid
    // pixels of exactly this colour match; they are replaced in a copy, before stretching can
    // blend them with their neighbours.
    key = ColorToRGB(key);
    uint32_t const hidden = 0xFF000000u | RedOf(key) << 16 | GreenOf(key) << 8 | BlueOf(key);
    TBitmap cut(part.Width(), part.Height());
    TCanvas(cut).Copy(0, 0, picture, part);
    for (int y = 0; y < cut.Height(); y++)
        std::replace(cut.Row(y), cut.Row(y) + cut.Width(), hidden, 0u);
    canvas.StretchDraw(target, cut, cut.Area());
}

}
