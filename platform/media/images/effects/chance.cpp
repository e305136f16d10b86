/*
 * Gives smooth random heights: Hills blends the Chance values at the four surrounding whole-number
 * corners, so neighbouring cells join without a seam.
 */
#include "chance.h"

#include <algorithm>
#include <cmath>

namespace images {

double Smooth(double way)
{
    way = std::clamp(way, 0.0, 1.0);
    return way * way * (3 - 2 * way);
}

double Hills(double x, double y, uint32_t seed)
{
    // Floor, not truncation, keeps the shares within 0 to 1 for negative places too.
    double const left = std::floor(x), top = std::floor(y);
    auto const column = static_cast<int32_t>(left), row = static_cast<int32_t>(top);
    double const across = Smooth(x - left), down = Smooth(y - top);
    return std::lerp(std::lerp(Chance(column, row, seed), Chance(column + 1, row, seed), across),
        std::lerp(Chance(column, row + 1, seed), Chance(column + 1, row + 1, seed), across), down);
}

}
