/*
 * Keeps sets of pixels as cairo regions and does arithmetic on them. Rectangles, rounded shapes
 * and the visible parts of pictures are all turned into lists of cairo rectangles. Copies of a
 * TRegion share one cairo region, so operators work through With, which changes a private copy and
 * wraps that.
 */
#include "region.h"

#include "row_insets.h"

#include <cairo.h>

namespace ui {
namespace {

// A rectangle turned inside out counts as empty: left 10 and right 4 give width 0, not -6.
cairo_rectangle_int_t ToCairo(const TRect& rect)
{
    return {rect.left, rect.top, std::max(rect.Width(), 0), std::max(rect.Height(), 0)};
}

TRect FromCairo(const cairo_rectangle_int_t& rect)
{
    return {rect.x, rect.y, rect.x + rect.width, rect.y + rect.height};
}

// Takes over the reference that the cairo call returned; the last owner destroys the region.
auto Own(cairo_region_t* region)
{
    return std::shared_ptr<cairo_region_t>(region, cairo_region_destroy);
}

}

TRegion::TRegion(const TRect& rect)
{
    cairo_rectangle_int_t const area = ToCairo(rect);
    pixels_ = Own(cairo_region_create_rectangle(&area));
}

TRegion::TRegion(const std::vector<TRect>& rects)
{
    std::vector<cairo_rectangle_int_t> areas(rects.size());
    std::ranges::transform(rects, areas.begin(), ToCairo);
    pixels_ = Own(cairo_region_create_rectangles(areas.data(), static_cast<int>(areas.size())));
}

TRegion TRegion::Rounded(const TRect& rect, int diameter)
{
    if (rect.Empty())
        return {};
    std::vector<TRect> rows;
    auto const insets = RoundRectInsets(rect.Width(), rect.Height(), diameter);
    // One strip per row, a pixel high. A 10 x 10 rectangle at 0, 0 with diameter 4 has insets 1,
    // 0, ..., 0, 1, so its first strip is {1, 0, 9, 1} and its second {0, 1, 10, 2}.
    for (int y = 0; y < rect.Height(); y++)
        rows.push_back({rect.left + insets[y], rect.top + y, rect.right - insets[y], rect.top + y + 1});
    return TRegion(rows);
}

TRegion TRegion::Seen(const TBitmap& picture)
{
    std::vector<TRect> pieces;
    auto const seen = [&](int x, int y) { return picture.Pixel(x, y) >> 24 > 0; };
    for (int y = 0; y < picture.Height(); y++)
        for (int x = 0, from = 0; x < picture.Width(); from = ++x) {
            // Runs of visible pixels become one piece. With alphas 0, 255, 255, 0 the run starts
            // at 1 and stops at 3, giving {1, y, 3, y + 1}; the loop then goes on at 4, as pixel 3
            // is known to be see-through.
            while (seen(x, y))
                x++;
            if (x > from)
                pieces.push_back({from, y, x, y + 1});
        }
    return TRegion(pieces);
}

bool TRegion::Has(TPoint point) const
{
    return cairo_region_contains_point(pixels_.get(), point.x, point.y);
}

bool TRegion::Empty() const
{
    return cairo_region_is_empty(pixels_.get());
}

TRect TRegion::Bounds() const
{
    cairo_rectangle_int_t bounds;
    cairo_region_get_extents(pixels_.get(), &bounds);
    return FromCairo(bounds);
}

std::vector<TRect> TRegion::Rects() const
{
    std::vector<TRect> rects(cairo_region_num_rectangles(pixels_.get()));
    for (int i = 0; i < std::ssize(rects); i++) {
        cairo_rectangle_int_t rect;
        cairo_region_get_rectangle(pixels_.get(), i, &rect);
        rects[i] = FromCairo(rect);
    }
    return rects;
}

template <class Change>
TRegion TRegion::With(Change change) const
{
    // Other TRegions may hold the same cairo region, so changing it in place would change them
    // too.
    auto copy = Own(cairo_region_copy(pixels_.get()));
    change(copy.get());
    return TRegion(std::move(copy));
}

TRegion TRegion::operator-(const TRegion& other) const
{
    return With([&](auto* region) { cairo_region_subtract(region, other.pixels_.get()); });
}

TRegion TRegion::operator&(const TRegion& other) const
{
    return With([&](auto* region) { cairo_region_intersect(region, other.pixels_.get()); });
}

TRegion TRegion::Moved(TPoint by) const
{
    return With([&](auto* region) { cairo_region_translate(region, by.x, by.y); });
}

bool TRegion::operator==(const TRegion& other) const
{
    return cairo_region_equal(pixels_.get(), other.pixels_.get());
}

}
