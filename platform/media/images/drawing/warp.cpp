/*
 * Bends a picture by asking, on a coarse grid, where each place is seen, and filling in the pixels
 * between by straight lines. This spares calls to bend, but a sharp jump in it is smeared over up
 * to eight pixels.
 */
#include "warp.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace images {

void Warp(const graphics::PixelView& picture, const graphics::Stage& stage, const std::function<Point(Point)>& bend)
{
    // It is enough to ask at every eighth pixel and to go straight between.
    graphics::PixelTarget const& target = stage.Target();
    constexpr int32_t kStep = 8;
    double const wide = stage.Shape() / target.width, high = 1.0 / target.height;
    // Goes from the middle of a pixel to screen places and back to pixels, in 256ths. A bend that
    // changes nothing turns pixel 3 into 768, exactly its own middle.
    auto const seen_at = [&](int32_t x, int32_t y) -> Point {
        Point const seen = bend({(x + 0.5) * wide - stage.Shape() / 2, (y + 0.5) * high - 0.5});
        return {((seen.x + stage.Shape() / 2) / wide - 0.5) * 256, ((seen.y + 0.5) / high - 0.5) * 256};
    };
    // The grid reaches past the right edge: a width of 20 needs points at 0, 8, 16 and 24, which
    // makes 4 columns.
    int32_t const columns = target.width / kStep + 2;
    std::vector<Point> upper(columns), lower(columns);
    std::vector<int32_t> across(target.width), down(target.width);
    for (int32_t y = 0; y < target.height; y++) {
        if (y % kStep == 0) {
            for (int32_t i = 0; i < columns; i++) {
                // The old lower line becomes the upper one, so each grid line is asked for only
                // once. The last one may lie below the picture, so bend must cope with places just
                // outside.
                upper[i] = y == 0 ? seen_at(i * kStep, 0) : lower[i];
                lower[i] = seen_at(i * kStep, y + kStep);
            }
        }
        double const below = double(y % kStep) / kStep;
        auto const between = [&](int32_t i) -> Point {
            return {std::lerp(upper[i].x, lower[i].x, below), std::lerp(upper[i].y, lower[i].y, below)};
        };
        Point left = between(0);
        for (int32_t x = 0; x < target.width; x += kStep) {
            Point const right = between(x / kStep + 1);
            for (int32_t i = 0; i < std::min(kStep, target.width - x); i++) {
                across[x + i] = static_cast<int32_t>(left.x + (right.x - left.x) * i / kStep);
                down[x + i] = static_cast<int32_t>(left.y + (right.y - left.y) * i / kStep);
            }
            left = right;
        }
        SampleRow(picture, across.data(), down.data(), target.width, target.Row(y));
    }
}

}
