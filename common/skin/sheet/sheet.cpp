/*
 * Packs drawings into one picture, from left to right in rows, and cuts boxes into pieces with
 * fixed corners. The picture grows downwards only, so places handed out earlier stay valid.
 */
#include "sheet.h"

#include <cmath>

namespace skin {

void DrawBox(TCanvas& canvas, const TRect& rect, const Box& box)
{
    TRect const area = rect.Inset(box.margin);
    // A line is drawn half to each side of its path; moving the path in by half its width keeps it
    // inside the rectangle.
    double const inset = box.line == clNone ? 0 : box.line_width / 2;
    TSmoothCanvas shape(canvas);
    shape.RoundRect({area.left + inset, area.top + inset, area.right - inset, area.bottom - inset}, box.radius);
    if (box.inside != clNone)
        shape.Fill(box.inside);
    // Comes after the fill, which would otherwise cover the inner half of the line.
    if (box.line != clNone)
        shape.Stroke(box.line, box.line_width);
}

TRect Sheet::Add(TSize size, const std::function<void(TCanvas&)>& draw)
{
    // A drawing must be no wider than the sheet. At 250 a box of 9 would end at 259, past 256, so
    // it begins a new row below the tallest drawing of this one.
    if (next_.x + size.width > kWidth) {
        next_ = {0, next_.y + row_height_};
        row_height_ = 0;
    }
    TRect const place = TRect::At(next_, size);
    next_.x += size.width;
    row_height_ = std::max(row_height_, size.height);
    picture_.SetSize(kWidth, std::max(picture_.Height(), place.bottom));
    TCanvas canvas(picture_);
    TCanvasPart const part(canvas, place);
    draw(canvas);
    return place;
}

int Sheet::Corner(const Box& box)
{
    // Rounded up so that no part of the curve reaches the middle: a radius of 3 and a line of 1
    // give 4.
    return box.margin + static_cast<int>(std::ceil(box.radius + box.line_width / 2));
}

SkinPiece Sheet::AddBox(const Box& box, int corner)
{
    // One pixel between the corners is enough for the middle, as it has a single colour.
    int const size = 2 * corner + 1;
    TRect const place = Add({size, size}, [&](TCanvas& canvas) { DrawBox(canvas, {0, 0, size, size}, box); });
    return SkinPiece::Cut(place, {corner, corner}, {corner + 1, corner + 1});
}

}
