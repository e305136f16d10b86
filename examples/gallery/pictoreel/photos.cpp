/*
 * Draws a landscape of sky, sun, far mountains and a near hill, painted in that order so that each
 * covers the one before. The number picks one of five sets of colours and the place of the sun,
 * while the shapes stay the same. All measures are fractions of the size, so the picture fits any
 * format.
 */
#include "photos.h"

#include "platform/ui/draw/smooth.h"

namespace gallery {

using namespace ui;

TBitmap Photo(int number, TSize size)
{
    struct {
        TColor sky, horizon, sun, far, near;
    } const lights[kPhotos] = {
        {Hex(0x9CC5E8), Hex(0xFBE3C3), Hex(0xFFF4D6), Hex(0x7C9CB5), Hex(0x46705E)},
        {Hex(0x5FA3DD), Hex(0xCDE6F7), Hex(0xFFFFFF), Hex(0x8FA8BC), Hex(0x5B8A4A)},
        {Hex(0x7DB7D9), Hex(0xE9F2E4), Hex(0xFFF1B8), Hex(0x6B9A80), Hex(0x3D7A52)},
        {Hex(0x6B5B95), Hex(0xF6A66B), Hex(0xFFE08A), Hex(0x5C4A72), Hex(0x33304D)},
        {Hex(0x141E3C), Hex(0x3A4C7A), Hex(0xF0F2FA), Hex(0x1F2A4A), Hex(0x0F1628)},
    };
    // Numbers from 5 on start again, so 7 looks like 2. A negative number would point before the
    // table.
    auto const& light = lights[number % kPhotos];
    double const width = size.width, height = size.height;
    TBitmap photo(size.width, size.height);
    TCanvas canvas(photo);
    canvas.GradientDown(photo.Area(), light.sky, light.horizon);
    TSmoothCanvas smooth(canvas);
    // The sun moves to the right with the number, from 0.2 of the width for 0 to 0.8 for 4.
    double const sun = width * (0.2 + 0.15 * (number % kPhotos)), radius = height * 0.08;
    smooth.Ellipse({sun - radius, height * 0.22 - radius, sun + radius, height * 0.22 + radius}).Fill(light.sun);
    smooth.NewPath();
    smooth.MoveTo({0, height * 0.7})
        .LineTo({width * 0.3, height * 0.35})
        .LineTo({width * 0.5, height * 0.6})
        .LineTo({width * 0.75, height * 0.3})
        .LineTo({width, height * 0.65})
        .LineTo({width, height})
        .LineTo({0, height})
        .Fill(light.far);
    // Begins anew, so that the mountains are not filled again in the near colour.
    smooth.NewPath();
    smooth.MoveTo({0, height * 0.75})
        .CurveTo({width * 0.3, height * 0.6}, {width * 0.6, height * 0.95}, {width, height * 0.72})
        .LineTo({width, height})
        .LineTo({0, height})
        .Fill(light.near);
    return photo;
}

}
