/*
 * Draws shapes with cairo from a path kept apart from the canvas. The building methods add to that
 * path; Fill, FillGradient and Stroke go through State::With, which copies it to a context made
 * for the canvas at that moment. The path therefore outlasts a drawing call and grows until
 * NewPath clears it.
 */
#include "smooth.h"

#include "cairo_drawing.h"

#include <numbers>

namespace ui {

// The path lives on a picture of its own; each drawing call hands it to the canvas as that is then.
struct TSmoothCanvas::State {
    TCanvas& canvas;
    double const scale;
    Cairo path;

    // Runs `draw` on the canvas with the path in place.
    template <class Draw>
    void With(Draw draw)
    {
        TRect const clip = canvas.Clip();
        if (clip.Empty())
            return;
        Cairo const cairo = DrawOn(canvas, clip);
        // Must come before the path is appended and before `draw` runs: cairo applies the scale in
        // force to the points, the gradient's ends and the line width. A line of width 1 at scale
        // 2 is 2 pixels wide.
        cairo_scale(cairo.get(), scale, scale);
        std::unique_ptr<cairo_path_t, base::FreeBy<cairo_path_destroy>> const copy(cairo_copy_path(path.get()));
        cairo_append_path(cairo.get(), copy.get());
        draw(cairo.get());
    }
};

TSmoothCanvas::TSmoothCanvas(TCanvas& canvas, double scale)
{
    // Nothing is painted here; the surface exists because a cairo context needs one. The context
    // holds its own reference, so the surface may be let go at the end of the constructor.
    CairoSurface const nowhere(cairo_recording_surface_create(CAIRO_CONTENT_ALPHA, nullptr));
    state_.reset(new State{canvas, scale, Cairo(cairo_create(nowhere.get()))});
}

// Defined here, where State is complete, as unique_ptr needs to delete it.
TSmoothCanvas::~TSmoothCanvas() = default;

TSmoothCanvas& TSmoothCanvas::MoveTo(TPointF point)
{
    cairo_move_to(state_->path.get(), point.x, point.y);
    return *this;
}

TSmoothCanvas& TSmoothCanvas::LineTo(TPointF point)
{
    cairo_line_to(state_->path.get(), point.x, point.y);
    return *this;
}

TSmoothCanvas& TSmoothCanvas::CurveTo(TPointF first, TPointF second, TPointF end)
{
    cairo_curve_to(state_->path.get(), first.x, first.y, second.x, second.y, end.x, end.y);
    return *this;
}

TSmoothCanvas& TSmoothCanvas::Close()
{
    cairo_close_path(state_->path.get());
    return *this;
}

TSmoothCanvas& TSmoothCanvas::RoundRect(TRectF rect, double radius)
{
    cairo_t* const path = state_->path.get();
    double const quarter = std::numbers::pi / 2;
    // At most half the shorter side, and never negative: a 10 x 4 rectangle with radius 5 gets 2.
    radius = std::max(0.0, std::min({radius, (rect.right - rect.left) / 2, (rect.bottom - rect.top) / 2}));
    // Without a new sub-path cairo would draw a line from the last point to the first arc. Between
    // the four arcs just such lines are wanted: they are the straight sides.
    cairo_new_sub_path(path);
    cairo_arc(path, rect.right - radius, rect.top + radius, radius, -quarter, 0);
    cairo_arc(path, rect.right - radius, rect.bottom - radius, radius, 0, quarter);
    cairo_arc(path, rect.left + radius, rect.bottom - radius, radius, quarter, 2 * quarter);
    cairo_arc(path, rect.left + radius, rect.top + radius, radius, 2 * quarter, 3 * quarter);
    return Close();
}

TSmoothCanvas& TSmoothCanvas::Ellipse(TRectF rect)
{
    // A scale of zero would put the path's context into an error state, and later calls on it
    // would do nothing.
    if (rect.right <= rect.left || rect.bottom <= rect.top)
        return *this;
    cairo_t* const path = state_->path.get();
    // A unit circle is stretched to the rectangle. Restoring brings back the old matrix but keeps
    // the points, so later shapes aren't stretched as well.
    cairo_save(path);
    cairo_translate(path, (rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2);
    cairo_scale(path, (rect.right - rect.left) / 2, (rect.bottom - rect.top) / 2);
    cairo_new_sub_path(path);
    cairo_arc(path, 0, 0, 1, 0, 2 * std::numbers::pi);
    cairo_restore(path);
    return Close();
}

TSmoothCanvas& TSmoothCanvas::Pie(TPointF centre, double radius, double from_degrees, double to_degrees)
{
    double const degree = std::numbers::pi / 180;
    MoveTo(centre);
    // The arc joins itself to the centre by a line, and Close adds the other. An end before the
    // start is raised by full turns: 270 to 90 runs on to 450 and covers the right half.
    cairo_arc(state_->path.get(), centre.x, centre.y, radius, from_degrees * degree, to_degrees * degree);
    return Close();
}

TSmoothCanvas& TSmoothCanvas::Fill(TColor color, int opacity)
{
    state_->With([&](cairo_t* cairo) {
        SetColor(cairo, color, opacity);
        cairo_fill(cairo);
    });
    return *this;
}

TSmoothCanvas& TSmoothCanvas::FillGradient(TPointF from, TColor first, TPointF to, TColor last)
{
    std::unique_ptr<cairo_pattern_t, base::FreeBy<cairo_pattern_destroy>> const pattern(
        cairo_pattern_create_linear(from.x, from.y, to.x, to.y));
    for (int place : {0, 1}) {
        TColor const color = ColorToRGB(place == 0 ? first : last);
        cairo_pattern_add_color_stop_rgb(
            pattern.get(), place, RedOf(color) / 255.0, GreenOf(color) / 255.0, BlueOf(color) / 255.0);
    }
    state_->With([&](cairo_t* cairo) {
        cairo_set_source(cairo, pattern.get());
        cairo_fill(cairo);
    });
    return *this;
}

TSmoothCanvas& TSmoothCanvas::Stroke(TColor color, double width, int opacity)
{
    state_->With([&](cairo_t* cairo) {
        SetColor(cairo, color, opacity);
        cairo_set_line_width(cairo, width);
        cairo_stroke(cairo);
    });
    return *this;
}

void TSmoothCanvas::NewPath()
{
    cairo_new_path(state_->path.get());
}

}
