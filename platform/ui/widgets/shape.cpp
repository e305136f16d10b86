/*
 * Fills the client area with an ellipse or a rectangle; stRoundRect rounds by a quarter of the
 * shorter side.
 */
#include "shape.h"

namespace ui {

void TShape::Paint()
{
    int const corner = Shape == stRoundRect ? std::min(Width(), Height()) / 4 : 0;
    if (Shape == stEllipse)
        canvas_.Ellipse(ClientRect(), PenColor, BrushColor);
    else
        canvas_.RoundRect(ClientRect(), corner, PenColor, BrushColor);
}

}
