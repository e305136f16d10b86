#pragma once
// The effects that albums may name. Strengths are shares of the whole, sizes and places shares of the picture, so that
// a small preview looks like the film.

#include "effect.h"

namespace images {

// "value" from -100 to 100; 0 changes nothing.
Effect Brightness(const Settings& settings);
Effect Contrast(const Settings& settings);
Effect Saturation(const Settings& settings);
// "value" from 0.1, dark, to 10, bright; 1 changes nothing.
Effect Gamma(const Settings& settings);
// "value" in degrees around the circle of colours.
Effect Hue(const Settings& settings);
Effect Grayscale(const Settings& settings);
Effect Sepia(const Settings& settings);
Effect Invert(const Settings& settings);

// "value" from 0 to 100.
Effect Blur(const Settings& settings);
Effect Sharpened(const Settings& settings);

// "angle" in degrees, clockwise. A steady quarter turn lays the whole picture on its side.
Effect Rotation(const Settings& settings);
// Upside down.
Effect Flip(const Settings& settings);
// Left and right changed.
Effect Mirror(const Settings& settings);
// "rect-left", "rect-top", "rect-right" and "rect-bottom" fill the picture at full strength, so a long beginning is a
// slow ride towards them.
Effect Zoom(const Settings& settings);
// "width" and "height" in pixels, "type" as the frame transform's resize mode.
Effect Resize(const Settings& settings);

// "width" as a share of the picture's height, "color" and "alpha".
Effect Border(const Settings& settings);
// "image-path" in the rectangle of "rect-left" and so on, "image-alpha".
Effect ImageFromFile(const Settings& settings);
// A text with font, brush, shadow and edge; one that is animated comes and goes with transitions.
Effect Text(const Settings& settings);
Effect AnimatedText(const Settings& settings);

}
