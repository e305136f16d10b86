#include "region.h"

#include "row_insets.h"

namespace ui {

TRegion::TRegion(const TRect& rect)
{
    if (!rect.Empty())
        rects_.push_back(rect);
}

TRegion TRegion::Rounded(const TRect& rect, int diameter)
{
    TRegion region;
    if (rect.Empty())
        return region;
    auto const insets = RoundRectInsets(rect.Width(), rect.Height(), diameter);
    for (int y = 0; y < rect.Height(); y++) {
        if (y > 0 && insets[y] == insets[y - 1])
            region.rects_.back().bottom++;
        else
            region.rects_.push_back({rect.left + insets[y], rect.top + y, rect.right - insets[y], rect.top + y + 1});
    }
    return region;
}

TRegion TRegion::Seen(const TBitmap& picture)
{
    TRegion region;
    auto const seen = [&](int x, int y) { return picture.Pixel(x, y) >> 24 > 0; };
    for (int y = 0; y < picture.Height(); y++)
        for (int x = 0, from = 0; x < picture.Width(); from = ++x) {
            while (seen(x, y))
                x++;
            if (x > from)
                region.rects_.push_back({from, y, x, y + 1});
        }
    return region;
}

bool TRegion::Has(TPoint point) const
{
    return std::ranges::any_of(rects_, [&](const TRect& rect) { return rect.Has(point); });
}

TRect TRegion::Bounds() const
{
    TRect bounds;
    for (const TRect& rect : rects_)
        bounds = bounds | rect;
    return bounds;
}

TRegion TRegion::operator-(const TRegion& other) const
{
    TRegion rest = *this;
    for (const TRect& hole : other.rects_) {
        TRegion cut;
        auto const keep = [&](const TRect& part) {
            if (!part.Empty())
                cut.rects_.push_back(part);
        };
        for (const TRect& rect : rest.rects_) {
            TRect const common = rect & hole;
            if (common.Empty()) {
                keep(rect);
                continue;
            }
            keep({rect.left, rect.top, rect.right, common.top});
            keep({rect.left, common.top, common.left, common.bottom});
            keep({common.right, common.top, rect.right, common.bottom});
            keep({rect.left, common.bottom, rect.right, rect.bottom});
        }
        rest = std::move(cut);
    }
    return rest;
}

TRegion TRegion::operator|(const TRegion& other) const
{
    TRegion sum = *this;
    TRegion const added = other - *this;
    sum.rects_.insert(sum.rects_.end(), added.rects_.begin(), added.rects_.end());
    return sum;
}

TRegion TRegion::operator&(const TRegion& other) const
{
    return *this - (*this - other);
}

TRegion TRegion::Moved(TPoint by) const
{
    TRegion moved = *this;
    for (TRect& rect : moved.rects_)
        rect = rect.Moved(by);
    return moved;
}

bool TRegion::operator==(const TRegion& other) const
{
    return (*this - other).Empty() && (other - *this).Empty();
}

}
