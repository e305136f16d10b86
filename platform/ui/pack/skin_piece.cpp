/*
 * Draws a piece of a picture at any size by cutting it into edges, corners and a middle, and works
 * out where the middle ends up. Cut builds a piece from two points, Valid guards the drawing, and
 * ClientIn uses the same fixed margins as DrawSkinRect.
 */
#include "skin_piece.h"

namespace ui {

SkinPiece SkinPiece::Cut(const TRect& place, TPoint left_top, TPoint right_bottom)
{
    // Points (4, 3) and (20, 12) give the middle {4, 3, 20, 12} and the other two corners (20, 3)
    // and (4, 12).
    return {place, {left_top.x, left_top.y, right_bottom.x, right_bottom.y}, left_top, {right_bottom.x, left_top.y},
        {left_top.x, right_bottom.y}, right_bottom};
}

bool SkinPiece::Valid() const
{
    auto const inside = [&](TPoint point) {
        // The far sides count as inside, since a right or bottom is the first place past the area.
        return point.x >= 0 && point.x <= place.Width() && point.y >= 0 && point.y <= place.Height();
    };
    return !place.Empty() && !client.Empty() && inside(client.TopLeft()) && inside({client.right, client.bottom}) &&
        inside(left_top) && inside(right_top) && inside(left_bottom) && inside(right_bottom);
}

TRect SkinPiece::ClientIn(const TRect& target) const
{
    // Margins keep their size: with a place 30 wide and a middle from 4 to 25, a target from 100
    // to 200 leaves 104 to 195.
    return {target.left + client.left, target.top + client.top, target.right - (place.Width() - client.right),
        target.bottom - (place.Height() - client.bottom)};
}

void DrawSkinRect(TCanvas& canvas, const TRect& target, const TBitmap& picture, const SkinPiece& piece)
{
    if (target.Empty() || !piece.Valid())
        return;
    // The names bind by position, so they must follow the order of the members in SkinPiece.
    auto const [place, client, lt, rt, lb, rb] = piece;
    int const width = place.Width();
    int const height = place.Height();
    int const wider = target.Width() - width;
    int const higher = target.Height() - height;

    TCanvasPart const part(canvas, target);
    // What lies on the right or at the bottom moves with that side.
    auto const draw = [&](TRect from, bool left_moves, bool top_moves, bool right_moves, bool bottom_moves) {
        // With a width of 30 and a target of 100, wider is 70: a top edge from 4 to 24 lands on 4
        // to 94, and the corner from 24 to 30 on 94 to 100. A smaller target makes the shift
        // negative.
        TRect const to{from.left + left_moves * wider, from.top + top_moves * higher, from.right + right_moves * wider,
            from.bottom + bottom_moves * higher};
        canvas.StretchDraw(to, picture, from.Moved(place.TopLeft()));
    };
    draw({lt.x, 0, rt.x, client.top}, false, false, true, false);
    draw({lb.x, client.bottom, rb.x, height}, false, true, true, true);
    draw({0, lt.y, client.left, lb.y}, false, false, false, true);
    draw({client.right, rt.y, width, rb.y}, true, false, true, true);

    // Each corner is an angle of two rectangles.
    draw({0, 0, lt.x, client.top}, false, false, false, false);
    // This is empty for a piece made by Cut, whose corners end where the middle begins.
    draw({0, client.top, client.left, lt.y}, false, false, false, false);
    draw({rt.x, 0, width, client.top}, true, false, true, false);
    draw({client.right, client.top, width, rt.y}, true, false, true, false);
    draw({0, lb.y, client.left, height}, false, true, false, true);
    draw({client.left, client.bottom, lb.x, height}, false, true, false, true);
    draw({rb.x, client.bottom, width, height}, true, true, true, true);
    draw({client.right, rb.y, width, client.bottom}, true, true, true, true);

    draw(client, false, false, true, true);
}

}
