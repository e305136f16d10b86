#pragma once

#include "effect.h"

#include <vector>

namespace images {

// The part of a picture in which an effect is seen.
class Mask {
public:
    // 3 a rectangle, 5 an ellipse in a rectangle, 7 a polygon; the points are shares of the picture's sides.
    Mask(int32_t type, std::string_view points);
    // Without a shape everything lies inside.
    bool HasShape() const { return shape_ != Shape::None; }

    // One picture inside the shape, the other around it, which also says how large the result is.
    Frame Join(const Frame& inside, const Frame& outside);

private:
    enum class Shape { None = 0, Rectangle = 3, Ellipse = 5, Polygon = 7 };

    void Weigh(int32_t width, int32_t height);

    Shape shape_ = Shape::None;
    std::vector<double> points_;
    // How much of each pixel lies inside, for pictures of one size.
    std::vector<uint16_t> weights_;
    int32_t width_ = 0;
    int32_t height_ = 0;
};

}
