#pragma once
// A canvas as the vector library sees it: the same origin and clip, soft edges.

#include "canvas.h"

#include "platform/base/free_by.h"

#include <memory>
#include <pango/pangocairo.h>

namespace ui {

using CairoSurface = std::unique_ptr<cairo_surface_t, base::FreeBy<cairo_surface_destroy>>;
using Cairo = std::unique_ptr<cairo_t, base::FreeBy<cairo_destroy>>;

// Draws inside the area, which must not be empty and counts as changed.
Cairo DrawOn(const TCanvas& canvas, const TRect& area);
void SetColor(cairo_t* cairo, TColor color, int opacity = 255);

}
