#pragma once

#include "platform/ui/draw/geometry.h"

#include <algorithm>
#include <vector>

namespace ui {

// Items in cells of one size, line after line. It answers where an item lies and which items lie in an area, however
// many there are.
struct ItemGrid {
    int count = 0;
    int per_line = 1;
    bool down = false; // a line runs down and the next one begins at its right
    TSize cell{1, 1};
    TSize gap{}; // between cells

    int Lines() const { return count / per_line + (count % per_line > 0); }

    // From one cell to the next.
    TSize Pitch() const { return {std::max(cell.width + gap.width, 1), std::max(cell.height + gap.height, 1)}; }

    TRect CellOf(int index) const
    {
        int const line = index / per_line;
        int const place = index % per_line;
        int const column = down ? line : place;
        int const row = down ? place : line;
        return TRect::At({column * Pitch().width, row * Pitch().height}, cell);
    }

    // In their order.
    std::vector<int> In(const TRect& area) const
    {
        Range const columns = Steps(area.left, area.right, Pitch().width);
        Range const rows = Steps(area.top, area.bottom, Pitch().height);
        Range const lines = down ? columns : rows;
        Range const places = down ? rows : columns;
        std::vector<int> found;
        for (int line = lines.first; line < std::min(lines.end, Lines()); line++)
            for (int place = places.first; place < std::min(places.end, per_line); place++) {
                int const index = line * per_line + place;
                if (index < count && !(CellOf(index) & area).Empty())
                    found.push_back(index);
            }
        return found;
    }

    // -1 where no item is.
    int At(TPoint point) const
    {
        auto const found = In(TRect::At(point, {1, 1}));
        return found.empty() ? -1 : found.front();
    }

private:
    struct Range {
        int first, end;
    };
    static Range Steps(int from, int to, int pitch) { return {std::max(from, 0) / pitch, (to + pitch - 1) / pitch}; }
};

}
