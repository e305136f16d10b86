#pragma once
// Places and areas in whole pixels. A rectangle ends before its right and bottom edge.

#include <algorithm>

namespace ui {

struct TPoint {
    int x = 0;
    int y = 0;
    constexpr TPoint operator+(TPoint other) const { return {x + other.x, y + other.y}; }
    constexpr TPoint operator-(TPoint other) const { return {x - other.x, y - other.y}; }
    constexpr bool operator==(const TPoint&) const = default;
};

struct TSize {
    int width = 0;
    int height = 0;
    constexpr bool operator==(const TSize&) const = default;
};

struct TRect {
    int left = 0;
    int top = 0;
    int right = 0;
    int bottom = 0;

    static constexpr TRect At(TPoint place, TSize size)
    {
        return {place.x, place.y, place.x + size.width, place.y + size.height};
    }
    static constexpr TRect Around(TPoint centre, TSize size)
    {
        return At({centre.x - size.width / 2, centre.y - size.height / 2}, size);
    }

    constexpr int Width() const { return right - left; }
    constexpr int Height() const { return bottom - top; }
    constexpr TSize Size() const { return {Width(), Height()}; }
    constexpr TPoint TopLeft() const { return {left, top}; }
    constexpr TPoint Centre() const { return {(left + right) / 2, (top + bottom) / 2}; }
    constexpr bool Empty() const { return right <= left || bottom <= top; }
    constexpr bool Has(TPoint point) const
    {
        return point.x >= left && point.x < right && point.y >= top && point.y < bottom;
    }

    constexpr TRect Moved(int dx, int dy) const { return {left + dx, top + dy, right + dx, bottom + dy}; }
    constexpr TRect Moved(TPoint by) const { return Moved(by.x, by.y); }
    // Smaller on all sides; larger with negative numbers.
    constexpr TRect Inset(int dx, int dy) const { return {left + dx, top + dy, right - dx, bottom - dy}; }
    constexpr TRect Inset(int all) const { return Inset(all, all); }
    // What both cover; may be empty.
    constexpr TRect operator&(const TRect& other) const
    {
        return {std::max(left, other.left), std::max(top, other.top), std::min(right, other.right),
            std::min(bottom, other.bottom)};
    }
    // The smallest rectangle around both; empty ones don't count.
    constexpr TRect operator|(const TRect& other) const
    {
        if (Empty())
            return other;
        if (other.Empty())
            return *this;
        return {std::min(left, other.left), std::min(top, other.top), std::max(right, other.right),
            std::max(bottom, other.bottom)};
    }
    constexpr bool operator==(const TRect&) const = default;
};

// value * numerator / denominator in 64 bits, to the nearest, halves away from zero; -1 for the denominator 0.
int MulDiv(int value, int numerator, int denominator);

}
