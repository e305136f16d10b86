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

// From 0 to 100 as "value", 50 without it.
Effect GentleBrightness(const Settings& settings); // -100 to 100; black and white stay as they are
Effect Temperature(const Settings& settings); // -100, cold, to 100, warm
Effect Colorize(const Settings& settings); // a picture in shades of "color"
Effect GrayOut(const Settings& settings); // pale and without colours
Effect Posterize(const Settings& settings); // "value" is how many steps each colour has, 4 without it
Effect Threshold(const Settings& settings); // black and white alone, parted at "value"
// These follow from the picture itself.
Effect Equalize(const Settings& settings); // all brightnesses are as frequent
Effect Autocontrast(const Settings& settings); // from black to white
Effect Autolevels(const Settings& settings); // each colour from nothing to all

// The edges of what is seen, white on black.
Effect Prewitt(const Settings& settings);
Effect Scharr(const Settings& settings);
Effect Sobel(const Settings& settings);
Effect Roberts(const Settings& settings);
Effect Laplace(const Settings& settings);
Effect Canny(const Settings& settings); // as thin lines
// The details alone, on gray; the picture without them.
Effect HighPass(const Settings& settings);
Effect LowPass(const Settings& settings);
Effect Emboss(const Settings& settings);

// From 0 to 100 as "value", 50 without it.
Effect Minimum(const Settings& settings); // dark things grow
Effect Maximum(const Settings& settings); // light things grow
Effect Median(const Settings& settings); // specks go, edges stay
Effect Mosaic(const Settings& settings);
Effect Noise(const Settings& settings);
Effect Diffuse(const Settings& settings); // pixels change places with their neighbours
Effect MotionBlur(const Settings& settings); // along "angle"
Effect SoftFocus(const Settings& settings);
Effect Glow(const Settings& settings);
Effect Deinterlace(const Settings& settings);

// From 0 to 100 as "value", 50 without it. As if the picture were made of something else,
Effect WaterColor(const Settings& settings);
Effect PencilSketch(const Settings& settings);
Effect Newsprint(const Settings& settings);
Effect Glass(const Settings& settings); // it lies behind glass
Effect GlassMosaic(const Settings& settings);
// or seen elsewhere.
Effect Wind(const Settings& settings);
Effect Snow(const Settings& settings); // falls
Effect TVSimulation(const Settings& settings); // flickers
Effect Cinema(const Settings& settings);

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
// The same in even steps.
Effect LinearZoom(const Settings& settings);
// "value" from -100 to 100, 50 without it. The picture is a sheet on an empty screen,
Effect Perspective(const Settings& settings); // its right side farther away
Effect Skew(const Settings& settings);
Effect Shift(const Settings& settings); // by "x" and "y" as shares of the screen
Effect FillingRotation(const Settings& settings); // by "angle", large enough to leave no empty corner
// or bends as if seen through glass.
Effect Twirl(const Settings& settings);
Effect Sphere(const Settings& settings);
Effect Cylinder(const Settings& settings);
Effect Wave(const Settings& settings);
Effect Ripple(const Settings& settings);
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
