#pragma once

#include "platform/ui/draw/geometry.h"

#include <algorithm>
#include <vector>

namespace disctorch {

// Items in cells of one size, line after line. It answers where an item lies and which items lie in an area, however
// many there are.
struct ItemGrid {
    int count = 0;
    int per_line = 1;
    bool down = false; // a line runs down and the next one begins at its right
    ui::TSize pitch{1, 1}; // from one cell to the next
    ui::TSize cell; // the pitch, less the gap between cells

    int Lines() const { return (count + per_line - 1) / per_line; }

    ui::TRect CellOf(int index) const
    {
        int const line = index / per_line;
        int const place = index % per_line;
        int const column = down ? line : place;
        int const row = down ? place : line;
        return ui::TRect::At({column * pitch.width, row * pitch.height}, cell);
    }

    // In their order.
    std::vector<int> In(const ui::TRect& area) const
    {
        auto const [first_line, end_line] =
            down ? Steps(area.left, area.right, pitch.width) : Steps(area.top, area.bottom, pitch.height);
        auto const [first, end] =
            down ? Steps(area.top, area.bottom, pitch.height) : Steps(area.left, area.right, pitch.width);
        std::vector<int> found;
        for (int line = first_line; line < std::min(end_line, Lines()); line++)
            for (int place = first; place < std::min(end, per_line); place++) {
                int const index = line * per_line + place;
                if (index < count && !(CellOf(index) & area).Empty())
                    found.push_back(index);
            }
        return found;
    }

    // -1 where no item is.
    int At(ui::TPoint point) const
    {
        auto const found = In(ui::TRect::At(point, {1, 1}));
        return found.empty() ? -1 : found.front();
    }

private:
    struct Range {
        int first, end;
    };
    static Range Steps(int from, int to, int pitch) { return {std::max(from, 0) / pitch, (to + pitch - 1) / pitch}; }
};

}
