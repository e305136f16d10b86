#pragma once

#include "platform/graphics/sheet.h"

#include <functional>

namespace images {

// A place on the screen, which is 1 high, from its middle.
struct Point {
    double x;
    double y;
};

// Fills the stage with a picture of its size as it is seen through smooth glass: `bend` tells which place of the
// picture is seen at a place.
void Warp(const graphics::PixelView& picture, const graphics::Stage& stage, const std::function<Point(Point)>& bend);

}
