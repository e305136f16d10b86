#pragma once

#include "bitmap.h"

#include <memory>
#include <vector>

struct _cairo_region;

namespace ui {

// A set of pixels. Copies share it; nothing changes one that was made.
class TRegion {
public:
    TRegion() : TRegion(TRect()) { }
    TRegion(const TRect& rect);
    // The corners are cut as TCanvas::RoundRect draws them.
    static TRegion Rounded(const TRect& rect, int diameter);
    static TRegion Seen(const TBitmap& picture); // all that is not see-through

    bool Has(TPoint point) const;
    bool Empty() const;
    TRect Bounds() const;
    std::vector<TRect> Rects() const; // they don't overlap

    TRegion operator&(const TRegion& other) const;
    TRegion operator-(const TRegion& other) const;
    TRegion Moved(TPoint by) const;
    bool operator==(const TRegion& other) const;

private:
    using Pixels = std::shared_ptr<_cairo_region>;
    explicit TRegion(Pixels pixels) : pixels_(std::move(pixels)) { }
    explicit TRegion(const std::vector<TRect>& rects);
    template <class Change>
    TRegion With(Change change) const;

    Pixels pixels_;
};

}
