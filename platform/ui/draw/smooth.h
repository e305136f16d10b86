#pragma once
// Shapes with soft edges, at places between pixels: curves, rounded frames, icons.

#include "canvas.h"

#include <memory>

namespace ui {

struct TPointF {
    double x = 0;
    double y = 0;
};

struct TRectF {
    double left = 0;
    double top = 0;
    double right = 0;
    double bottom = 0;
};

// One path at a time: build it, then fill it, draw its outline, or both. Follows the canvas's origin and clip.
class TSmoothCanvas {
public:
    // All lengths, line widths too, are multiplied by the scale.
    explicit TSmoothCanvas(TCanvas& canvas, double scale = 1);
    ~TSmoothCanvas();

    TSmoothCanvas& MoveTo(TPointF point);
    TSmoothCanvas& LineTo(TPointF point);
    TSmoothCanvas& CurveTo(TPointF first, TPointF second, TPointF end);
    TSmoothCanvas& Close();
    TSmoothCanvas& RoundRect(TRectF rect, double radius);
    TSmoothCanvas& Ellipse(TRectF rect);
    TSmoothCanvas& Pie(
        TPointF centre, double radius, double from_degrees, double to_degrees); // clockwise from the right

    // Colours 0..255 opaque; the path stays.
    TSmoothCanvas& Fill(TColor color, int opacity = 255);
    TSmoothCanvas& FillGradient(TPointF from, TColor first, TPointF to, TColor last);
    TSmoothCanvas& Stroke(TColor color, double width, int opacity = 255);
    void NewPath();

private:
    struct State;
    std::unique_ptr<State> state_;
};

}
