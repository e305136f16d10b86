/*
 * Computes how many pixels each row of an ellipse or rounded rectangle is set in. RoundRectInsets
 * takes the ellipse's upper rows for its corners and mirrors them to the bottom.
 */
#include "row_insets.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>

namespace ui {
namespace {

// A little less than the square of the diameter: small circles lose their corners, and look round.
int64_t Reach(int diameter)
{
    return std::max<int64_t>(int64_t(diameter) * (diameter - 1), 3);
}

}

std::vector<int> EllipseInsets(int width, int height)
{
    double const across = static_cast<double>(Reach(width));
    double const down = static_cast<double>(Reach(height));
    // Distances from the middle are counted in half pixels.
    auto const inside = [&](int x, int y) {
        double const dx = width - 1 - 2 * x;
        double const dy = height - 1 - 2 * y;
        return dx * dx * down + dy * dy * across < across * down;
    };
    std::vector<int> insets(height);
    // Rows widen towards the middle, so the inset found for one row is where the next begins to
    // shrink. For 4 x 4 the limit is 12: row 0 has 9 + 9 = 18 and keeps 1, row 1 has 9 + 1 = 10
    // and drops to 0, giving 1, 0, 0, 1.
    int inset = (width - 1) / 2;
    for (int y = 0; y < (height + 1) / 2; y++) {
        while (inset > 0 && inside(inset - 1, y))
            inset--;
        insets[y] = insets[height - 1 - y] = inset;
    }
    return insets;
}

std::vector<int> RoundRectInsets(int width, int height, TSize corner)
{
    corner = {std::min(corner.width, width), std::min(corner.height, height)};
    std::vector<int> insets(height);
    if (corner.width <= 0 || corner.height <= 0)
        return insets;
    auto const ellipse = EllipseInsets(corner.width, corner.height);
    for (int y = 0; y < (corner.height + 1) / 2; y++)
        insets[y] = insets[height - 1 - y] = ellipse[y];
    return insets;
}

std::vector<int> RoundRectInsets(int width, int height, int diameter)
{
    // Cut to the shorter side, so corners stay circular: 20 x 6 with diameter 10 gets 6 x 6
    // corners.
    diameter = std::min({diameter, width, height});
    return RoundRectInsets(width, height, TSize{diameter, diameter});
}

}
