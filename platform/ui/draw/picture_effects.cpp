/*
 * Makes a new picture from another, pixel by pixel. Changed walks the rows and puts in place of
 * each pixel what a small function returns for it and its position; the effects differ in that
 * function.
 */
#include "picture_effects.h"

#include "platform/graphics/pixel_words.h"

namespace ui {
namespace {

template <class Change>
TBitmap Changed(TBitmap picture, Change change)
{
    for (int y = 0; y < picture.Height(); y++) {
        uint32_t* const row = picture.Row(y);
        for (int x = 0; x < picture.Width(); x++)
            row[x] = change(row[x], x, y);
    }
    return picture;
}

}

TBitmap WithoutColor(const TBitmap& picture, TColor transparent)
{
    // The whole 32-bit word is compared, alpha included, so a pixel of like colour but other alpha
    // stays.
    uint32_t const hidden = ToPixel(transparent);
    return Changed(picture, [&](uint32_t pixel, int, int) { return pixel == hidden ? 0 : pixel; });
}

TBitmap WithoutCornerColor(const TBitmap& picture)
{
    uint32_t const hidden = picture.Pixel(0, picture.Height() - 1);
    return Changed(picture, [&](uint32_t pixel, int, int) { return pixel == hidden ? 0 : pixel; });
}

TBitmap WithMask(const TBitmap& picture, const TBitmap& mask)
{
    if (mask.Size() != picture.Size())
        return picture;
    return Changed(
        picture, [&](uint32_t pixel, int x, int y) { return graphics::ScalePixel(pixel, mask.Row(y)[x] & 255); });
}

TBitmap Greyed(const TBitmap& picture, int percent)
{
    return Changed(picture, [percent](uint32_t pixel, int, int) {
        uint32_t const red = pixel >> 16 & 255, green = pixel >> 8 & 255, blue = pixel & 255;
        // The weights add up to 100, so white stays 255. Pure red gives 255 * 30 / 100 = 76; at 50
        // percent its red channel becomes (76 * 50 + 255 * 50) / 100 = 165.
        uint32_t const light = (red * 30 + green * 59 + blue * 11) / 100;
        auto const mixed = [&](uint32_t channel) { return (light * percent + channel * (100 - percent)) / 100; };
        return (pixel & 0xFF000000) | mixed(red) << 16 | mixed(green) << 8 | mixed(blue);
    });
}

}
