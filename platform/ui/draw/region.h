#pragma once

#include "bitmap.h"

#include <vector>

namespace ui {

// A set of pixels, kept as rectangles that don't overlap. The empty list is the empty region.
class TRegion {
public:
    TRegion() = default;
    TRegion(const TRect& rect);
    // The corners are cut as TCanvas::RoundRect draws them.
    static TRegion Rounded(const TRect& rect, int diameter);
    static TRegion Seen(const TBitmap& picture); // all that is not see-through

    bool Has(TPoint point) const;
    bool Empty() const { return rects_.empty(); }
    TRect Bounds() const;
    const std::vector<TRect>& Rects() const { return rects_; }

    TRegion operator|(const TRegion& other) const;
    TRegion operator&(const TRegion& other) const;
    TRegion operator-(const TRegion& other) const;
    TRegion Moved(TPoint by) const;
    bool operator==(const TRegion& other) const;

private:
    std::vector<TRect> rects_;
};

}
