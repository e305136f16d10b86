/*
 * Draws shapes, lines and pictures on a bitmap through an origin and a clip. Callers speak in
 * canvas coordinates; Visible turns a rectangle into the part of the bitmap that may be touched,
 * and the clip itself is stored in bitmap coordinates. Most shapes are broken into rectangles that
 * end in FillRect, so clipping and the colour clNone, which draws nothing, are dealt with there.
 * Pictures are cut to the visible part first and then blended, copied or scaled.
 */
#include "canvas.h"

#include "row_insets.h"

#include "platform/graphics/mix.h"
#include "platform/graphics/resample.h"

#include <cmath>
#include <cstdlib>

namespace ui {
namespace {

// The colours of a gradient's rows. The steps are added up, and the last colour is the next one after them.
std::vector<TColor> Gradient(TColor from, TColor to, int count)
{
    TColor const first = ColorToRGB(from);
    TColor const last = ColorToRGB(to);
    double red = RedOf(first), green = GreenOf(first), blue = BlueOf(first);
    // From 0 to 100 in 4 rows the reds are 0, 25, 50 and 75. With a count of 0 the steps are
    // meaningless, but no colour is made from them.
    double const red_step = (RedOf(last) - red) / count;
    double const green_step = (GreenOf(last) - green) / count;
    double const blue_step = (BlueOf(last) - blue) / count;
    std::vector<TColor> colors(std::max(count, 0));
    for (TColor& color : colors) {
        color = Rgb(static_cast<int>(red), static_cast<int>(green), static_cast<int>(blue));
        red += red_step;
        green += green_step;
        blue += blue_step;
    }
    return colors;
}

// Calls `draw` for every `step`th pixel from the first to just before the last.
template <class Draw>
void Walk(TPoint from, TPoint to, int step, Draw draw)
{
    int64_t const dx = int64_t(to.x) - from.x;
    int64_t const dy = int64_t(to.y) - from.y;
    // The longer axis moves one pixel a step, so the line has no gaps. Equal points give a length
    // of 0, and then nothing is drawn or divided.
    int64_t const length = std::max(std::abs(dx), std::abs(dy));
    // To the nearest pixel; from the middle between two, to the one nearer to the start.
    auto const part = [&](int64_t way, int64_t i) {
        // From 0, 0 to 4, 2 the y values are 0, 0, 1, 1: step 1 is at 0.5 and gives 7 / 8 = 0,
        // step 3 is at 1.5 and gives 15 / 8 = 1. Rounding the distance without its sign treats
        // both directions alike.
        int64_t const moved = (2 * i * std::abs(way) + length - 1) / (2 * length);
        return static_cast<int>(way < 0 ? -moved : moved);
    };
    for (int64_t i = 0; i < length; i += step)
        draw(from.x + part(dx, i), from.y + part(dy, i));
}

// Rows of a shape that is as wide on the left as on the right; the border is one pixel wide.
void DrawRounded(TCanvas& canvas, const TRect& rect, const std::vector<int>& insets, TColor border, TColor inside)
{
    int const height = rect.Height();
    for (int y = 0; y < height; y++) {
        int const inset = insets[y];
        // Outside the shape the inset counts as the full width, which makes the first and last
        // rows all border.
        int const above = y > 0 ? insets[y - 1] : rect.Width();
        int const below = y + 1 < height ? insets[y + 1] : rect.Width();
        TRect const row{rect.left + inset, rect.top + y, rect.right - inset, rect.top + y + 1};
        // The border must reach as far in as the neighbouring rows begin, or a flat curve would
        // show gaps. With inset 2, 5 above and 1 below, it is 3 pixels wide; on a straight side it
        // is 1.
        int const edge = std::min(std::max({inset + 1, above, below}) - inset, row.Width());
        TRect const middle = row.Inset(edge, 0);
        // Without a border the inside takes the whole row, edges included.
        if (border == clNone)
            canvas.FillRect(row, inside);
        else if (middle.Empty())
            canvas.FillRect(row, border);
        else {
            canvas.FillRect({row.left, row.top, middle.left, row.bottom}, border);
            canvas.FillRect(middle, inside);
            canvas.FillRect({middle.right, row.top, row.right, row.bottom}, border);
        }
    }
}

// What is see-through turns into a black that nothing else draws, and back.
constexpr uint32_t kInvertedNothing = 0xFE000000;

uint32_t Inverted(uint32_t pixel)
{
    // The exclusive or swaps the two values, so inverting twice restores them.
    if (pixel == 0 || pixel == kInvertedNothing)
        return pixel ^ kInvertedNothing;
    // Colours are multiplied by alpha, so each is taken from alpha, not from 255: alpha 0x80 with
    // 0x20 gives 0x60. No channel exceeds alpha, so the subtraction borrows nothing from its
    // neighbour.
    return (pixel & 0xFF000000) | ((pixel >> 24) * 0x010101 - (pixel & 0xFFFFFF));
}

// For each pixel of the visible part of a length, the one of the picture that lies under its middle.
std::vector<int> NearestPixels(int target, int target_size, int first, int last, int source, int source_size)
{
    std::vector<int> pixels;
    // Stretching 2 pixels over 4 picks 0, 0, 1, 1. The doubled terms express the half pixel to the
    // middle in whole numbers.
    for (int i = first; i < last; i++)
        pixels.push_back(
            source + static_cast<int>((2 * int64_t(i - target) + 1) * source_size / (2 * int64_t(target_size))));
    return pixels;
}

}

void TCanvas::Clear(const TRect& rect)
{
    TRect const area = Visible(rect);
    if (!area.Empty())
        graphics::Fill(bitmap_->Target(area), 0);
}

void TCanvas::FillRect(const TRect& rect, TColor color)
{
    TRect const area = Visible(rect);
    if (!area.Empty() && color != clNone)
        graphics::Fill(bitmap_->Target(area), ToPixel(color));
}

void TCanvas::FrameRect(const TRect& rect, TColor left_and_top, TColor right_and_bottom)
{
    if (rect.Empty())
        return;
    FillRect({rect.left, rect.top, rect.left + 1, rect.bottom}, left_and_top);
    FillRect({rect.left, rect.top, rect.right, rect.top + 1}, left_and_top);
    // Starts one lower, so the top right corner keeps the first colour; the bottom row, drawn
    // last, gives the bottom left corner the second.
    FillRect({rect.right - 1, rect.top + 1, rect.right, rect.bottom}, right_and_bottom);
    FillRect({rect.left, rect.bottom - 1, rect.right, rect.bottom}, right_and_bottom);
}

void TCanvas::RoundRect(const TRect& rect, int diameter, TColor border, TColor inside)
{
    if (!rect.Empty())
        DrawRounded(*this, rect, RoundRectInsets(rect.Width(), rect.Height(), diameter), border, inside);
}

void TCanvas::RoundRect(const TRect& rect, TSize corner, TColor border, TColor inside)
{
    if (!rect.Empty())
        DrawRounded(*this, rect, RoundRectInsets(rect.Width(), rect.Height(), corner), border, inside);
}

void TCanvas::Ellipse(const TRect& rect, TColor border, TColor inside)
{
    if (!rect.Empty())
        DrawRounded(*this, rect, EllipseInsets(rect.Width(), rect.Height()), border, inside);
}

void TCanvas::Polygon(std::span<const TPoint> corners, TColor border, TColor inside)
{
    if (corners.empty())
        return;
    auto const [top, bottom] = std::ranges::minmax(corners, {}, &TPoint::y);
    TRect const clip = Clip();
    std::vector<int> crossings;
    // Only rows inside the clip are worked out, however tall the polygon is.
    for (int y = std::max(top.y, clip.top); y < std::min(bottom.y, clip.bottom); y++) {
        crossings.clear();
        for (size_t i = 0; i < corners.size(); i++) {
            TPoint from = corners[i];
            TPoint to = corners[(i + 1) % corners.size()];
            if (from.y > to.y)
                std::swap(from, to);
            // The lower end of an edge is left out, so a corner between two edges isn't counted
            // twice. Level edges never match, which also rules out a division by zero.
            if (y >= from.y && y < to.y)
                crossings.push_back(
                    static_cast<int>(std::ceil(from.x + (double(to.x) - from.x) * (y - from.y) / (to.y - from.y))));
        }
        std::ranges::sort(crossings);
        // Crossings are taken in pairs, so a region that the outline encloses twice stays
        // unfilled.
        for (size_t i = 0; i + 1 < crossings.size(); i += 2)
            FillRect({crossings[i], y, crossings[i + 1], y + 1}, inside);
    }
    if (border == clNone)
        return;
    Polyline(corners, border);
    // Each line omits its end point, which the next one draws; this last one closes the ring.
    Line(corners.back(), corners.front(), border);
}

void TCanvas::GradientDown(const TRect& rect, TColor from, TColor to)
{
    int y = rect.top;
    for (TColor color : Gradient(from, to, rect.Height())) {
        FillRect({rect.left, y, rect.right, y + 1}, color);
        y++;
    }
}

void TCanvas::GradientRight(const TRect& rect, TColor from, TColor to)
{
    int x = rect.left;
    for (TColor color : Gradient(from, to, rect.Width())) {
        FillRect({x, rect.top, x + 1, rect.bottom}, color);
        x++;
    }
}

void TCanvas::Invert(const TRect& rect)
{
    TRect const area = Visible(rect);
    // Emptiness is checked as well, because an area without width may still have rows.
    for (int y = area.top; y < area.bottom && !area.Empty(); y++) {
        uint32_t* const row = bitmap_->Row(y);
        std::transform(row + area.left, row + area.right, row + area.left, Inverted);
    }
}

void TCanvas::FocusRect(const TRect& rect)
{
    if (rect.Empty())
        return;
    auto const invert = [&](int x, int y) {
        // The pattern is counted from the rectangle's corner, so it looks the same wherever the
        // rectangle stands. Drawing it again at the same place removes it.
        if ((x - rect.left + y - rect.top) % 2 == 0)
            Invert({x, y, x + 1, y + 1});
    };
    for (int x = rect.left; x < rect.right; x++) {
        invert(x, rect.top);
        // A pixel inverted twice would be back as it was, so a single row or column is visited
        // once, and the sides below leave out the corners.
        if (rect.Height() > 1)
            invert(x, rect.bottom - 1);
    }
    for (int y = rect.top + 1; y < rect.bottom - 1; y++) {
        invert(rect.left, y);
        if (rect.Width() > 1)
            invert(rect.right - 1, y);
    }
}

void TCanvas::Line(TPoint from, TPoint to, TColor color)
{
    if (from == to)
        return;
    // The start is drawn and the end is not, in either direction: from 5 to 8 fills 5, 6, 7, and
    // from 5 to 2 fills 3, 4, 5.
    if (from.y == to.y)
        FillRect({std::min(from.x, to.x + 1), from.y, std::max(from.x + 1, to.x), from.y + 1}, color);
    else if (from.x == to.x)
        FillRect({from.x, std::min(from.y, to.y + 1), from.x + 1, std::max(from.y + 1, to.y)}, color);
    else
        Walk(from, to, 1, [&](int x, int y) { SetPixel(x, y, color); });
}

void TCanvas::Polyline(std::span<const TPoint> points, TColor color)
{
    for (size_t i = 1; i < points.size(); i++)
        Line(points[i - 1], points[i], color);
}

void TCanvas::DottedLine(TPoint from, TPoint to, TColor color)
{
    Walk(from, to, 2, [&](int x, int y) { SetPixel(x, y, color); });
}

TColor TCanvas::Pixel(int x, int y) const
{
    uint32_t const pixel = std::as_const(*bitmap_).Pixel(x + origin_.x, y + origin_.y);
    int const alpha = static_cast<int>(pixel >> 24);
    if (alpha == 0)
        return clNone;
    // Undoes the multiplication by alpha, rounding to nearest: 64 at alpha 128 gives (16320 + 64)
    // / 128 = 128.
    auto const channel = [&](int shift) { return (static_cast<int>(pixel >> shift & 255) * 255 + alpha / 2) / alpha; };
    return Rgb(channel(16), channel(8), channel(0));
}

void TCanvas::SetPixel(int x, int y, TColor color)
{
    FillRect({x, y, x + 1, y + 1}, color);
}

void TCanvas::Draw(int x, int y, const TBitmap& picture)
{
    Draw(x, y, picture, picture.Area());
}

void TCanvas::Draw(int x, int y, const TBitmap& picture, const TRect& part, uint8_t opacity)
{
    // The distance from the picture's coordinates to the canvas's.
    TPoint const way = TPoint{x, y} - part.TopLeft();
    TRect const area = Visible((part & picture.Area()).Moved(way));
    if (area.Empty())
        return;
    // Takes the clipped area back into the picture. With way 20 and origin 100, picture column 10
    // lands on bitmap column 130, and 130 - 20 - 100 is 10 again.
    auto const from = picture.View(area.Moved(TPoint{} - way - origin_));
    auto const to = bitmap_->Target(area);
    // Stretches 0 to 255 into 0 to 256: 127 stays, 128 becomes 129 and 255 becomes 256.
    std::vector<uint16_t> const weights(area.Width(), static_cast<uint16_t>(opacity + (opacity >> 7)));
    for (int row = 0; row < area.Height(); row++)
        graphics::BlendRow(from.Row(row), weights.data(), from.width, to.Row(row));
}

void TCanvas::Copy(int x, int y, const TBitmap& picture, const TRect& part)
{
    // Cut to size as in Draw, but the pixels replace what is there instead of being blended with
    // it.
    TPoint const way = TPoint{x, y} - part.TopLeft();
    TRect const area = Visible((part & picture.Area()).Moved(way));
    if (!area.Empty())
        graphics::Copy(picture.View(area.Moved(TPoint{} - way - origin_)), bitmap_->Target(area));
}

void TCanvas::StretchDraw(const TRect& target, const TBitmap& picture, const TRect& part)
{
    TRect const source = part & picture.Area();
    // Back in canvas coordinates, to be compared with the target below; Draw adds the origin
    // again.
    TRect const area = Visible(target).Moved(TPoint{} - origin_);
    if (source.Empty() || area.Empty())
        return;
    // The picks depend on the whole target, not on its visible part, so a clipped picture shows
    // the same pixels as a full one.
    auto const columns = NearestPixels(target.left, target.Width(), area.left, area.right, source.left, source.Width());
    auto const rows = NearestPixels(target.top, target.Height(), area.top, area.bottom, source.top, source.Height());
    TBitmap line(area.Width(), 1);
    for (int y = 0; y < area.Height(); y++) {
        const uint32_t* const from = picture.Row(rows[y]);
        std::ranges::transform(columns, line.Row(0), [&](int x) { return from[x]; });
        Draw(area.left, area.top + y, line);
    }
}

void TCanvas::SmoothDraw(const TRect& target, const TBitmap& picture, const TRect& part)
{
    TRect const source = part & picture.Area();
    TRect const area = Visible(target).Moved(TPoint{} - origin_);
    if (source.Empty() || area.Empty())
        return;
    double const across = double(source.Width()) / target.Width();
    double const down = double(source.Height()) / target.Height();
    TBitmap scaled(area.Width(), area.Height());
    // Only the visible part is scaled. The box is in source pixels, counted from the source's
    // corner: 100 pixels shown on 50 make 2 for each, so a part that begins at target pixel 10
    // begins at 20.
    graphics::ResamplePremultiplied(picture.View(source),
        {(area.left - target.left) * across, (area.top - target.top) * down, area.Width() * across,
            area.Height() * down},
        scaled.Target(), graphics::Filter::Area);
    Draw(area.left, area.top, scaled);
}

TRect TCanvas::Clip() const
{
    return (clip_ & bitmap_->Area()).Moved(TPoint{} - origin_);
}

void TCanvas::SetClip(const TRect& clip)
{
    // Replaces the clip rather than narrowing it. Being stored in bitmap coordinates, it stays put
    // when the origin moves.
    clip_ = clip.Moved(origin_);
}

void TCanvas::ResetClip()
{
    clip_ = {0, 0, 1 << 24, 1 << 24};
}

TCanvasPart::TCanvasPart(TCanvas& canvas, const TRect& part)
    : canvas_(canvas)
    , origin_(canvas.origin_)
    , clip_(canvas.clip_)
{
    // The part is given in the coordinates in force so far, so it is moved by the old origin.
    // Intersecting keeps a nested part inside the outer one.
    canvas.clip_ = clip_ & part.Moved(origin_);
    canvas.origin_ = origin_ + part.TopLeft();
}

TCanvasPart::~TCanvasPart()
{
    // Also undoes a SetClip made in between. Nested parts must end in reverse order, since each
    // puts back what it found.
    canvas_.origin_ = origin_;
    canvas_.clip_ = clip_;
}

}
