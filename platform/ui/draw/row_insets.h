#pragma once
// How far each row of a rounded shape lies inside its rectangle, on both sides. Outlines, areas and regions all follow
// these tables, so they fit together to the pixel.

#include "geometry.h"

#include <vector>

namespace ui {

std::vector<int> EllipseInsets(int width, int height);
// For a rectangle of that size whose corners are quarters of an ellipse, or of a circle.
std::vector<int> RoundRectInsets(int width, int height, TSize corner);
std::vector<int> RoundRectInsets(int width, int height, int diameter);

}
