/*
 * Lets Cairo draw straight into a canvas's bitmap, in the canvas's own coordinates.
 */
#include "cairo_drawing.h"

namespace ui {

Cairo DrawOn(const TCanvas& canvas, const TRect& area)
{
    TPoint const origin = canvas.Origin();
    // The surface covers just this area, which bounds the drawing; its pixels stay the bitmap's.
    auto const target = canvas.Bitmap().Target(area.Moved(origin));
    CairoSurface const surface(cairo_image_surface_create_for_data(
        target.pixels, CAIRO_FORMAT_ARGB32, target.width, target.height, static_cast<int>(target.stride)));
    // Cairo holds its own reference to the surface, so ours may go.
    Cairo cairo(cairo_create(surface.get()));
    // Brings the area's corner to the surface's 0, 0.
    cairo_translate(cairo.get(), -area.left, -area.top);
    return cairo;
}

void SetColor(cairo_t* cairo, TColor color, int opacity)
{
    TColor const rgb = ColorToRGB(color);
    cairo_set_source_rgba(
        cairo, RedOf(rgb) / 255.0, GreenOf(rgb) / 255.0, BlueOf(rgb) / 255.0, std::clamp(opacity, 0, 255) / 255.0);
}

}
