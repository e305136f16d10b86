#include "cursors.h"

#include "common/controls/hand_cursor.h"
#include "common/skin/palette/palette.h"
#include "platform/ui/draw/smooth.h"

#include <cmath>

namespace pictoreel {
namespace {

using namespace ui;

constexpr int kSize = 24;

using Lines = std::vector<std::vector<TPointF>>;

// Dark lines with a white border, so that they show on anything.
TCursorPicture Drawn(const Lines& lines)
{
    TCursorPicture cursor{TBitmap(kSize, kSize), {kSize / 2, kSize / 2}};
    TCanvas canvas(cursor.picture);
    TSmoothCanvas smooth(canvas);
    for (auto& line : lines) {
        smooth.MoveTo(line.front());
        for (TPointF const point : line)
            smooth.LineTo(point);
    }
    smooth.Stroke(clWhite, 4.5).Stroke(skin::kText, 1.8);
    return cursor;
}

Lines Mirrored(Lines lines)
{
    for (auto& line : lines)
        for (TPointF& point : line)
            point.x = kSize - point.x;
    return lines;
}

Lines Turned(Lines lines)
{
    for (auto& line : lines)
        for (TPointF& point : line)
            std::swap(point.x, point.y);
    return lines;
}

}

void LoadCursors()
{
    auto& cursors = Screen().Cursors;
    if (cursors.contains(crOpenHand))
        return;
    Lines const across{{{4, 12}, {20, 12}}, {{8, 8}, {4, 12}, {8, 16}}, {{16, 8}, {20, 12}, {16, 16}}};
    Lines const left_edge{
        {{14, 5}, {10, 5}, {10, 19}, {14, 19}}, {{6, 9}, {3, 12}, {6, 15}}, {{18, 9}, {21, 12}, {18, 15}}};
    Lines const fade_in{{{3, 19}, {12, 6}, {21, 6}}, {{12, 10}, {12, 19}}};
    Lines everywhere = Turned(across);
    everywhere.insert(everywhere.end(), across.begin(), across.end());
    Lines glass{{{14, 14}, {20, 20}}, {}};
    for (int i = 0; i <= 16; i++)
        glass.back().push_back({10 + 5.5 * std::cos(i * M_PI / 8), 10 + 5.5 * std::sin(i * M_PI / 8)});

    cursors[crHorizontal] = Drawn(across);
    cursors[crVertical] = Drawn(Turned(across));
    cursors[crLeftEdge] = Drawn(left_edge);
    cursors[crRightEdge] = Drawn(Mirrored(left_edge));
    cursors[crFadeIn] = Drawn(fade_in);
    cursors[crFadeOut] = Drawn(Mirrored(fade_in));
    cursors[crAnywhere] = Drawn(everywhere);
    cursors[crZoom] = Drawn(glass);
    cursors[crOpenHand] = common::HandCursor(false);
    cursors[crClosedHand] = common::HandCursor(true);
}

}
