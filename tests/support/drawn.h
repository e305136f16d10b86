/*
 * Turns pictures into rows of letters, so a test can compare a drawing with text that shows it.
 * Drawn runs a drawing function on a new bitmap and passes the result to RowsOf, which maps each
 * pixel through LetterOf.
 */
#pragma once
// Small pictures as text: a letter for each pixel.

#include "platform/ui/draw/canvas.h"

#include <functional>
#include <string>

namespace ui {

using Rows = std::vector<std::string>;

// '.' is see-through, '#' black, 'o' white, 'r' red, 'b' blue, '?' any other colour.
inline char LetterOf(uint32_t pixel)
{
    // Pixels are 0xAARRGGBB and must match exactly: half transparent black, 0x80000000, gives '?'.
    switch (pixel) {
    case 0:
        return '.';
    case 0xFF000000:
        return '#';
    case 0xFFFFFFFF:
        return 'o';
    case 0xFFFF0000:
        return 'r';
    case 0xFF0000FF:
        return 'b';
    default:
        return '?';
    }
}

inline TBitmap Filled(TSize size, TColor color)
{
    TBitmap picture(size.width, size.height);
    TCanvas(picture).FillRect(picture.Area(), color);
    return picture;
}

inline Rows RowsOf(const TBitmap& picture)
{
    // One string for each row, from the top down, as long as the picture is wide.
    Rows rows(picture.Height(), std::string(picture.Width(), ' '));
    for (int y = 0; y < picture.Height(); y++)
        std::transform(picture.Row(y), picture.Row(y) + picture.Width(), rows[y].begin(), LetterOf);
    return rows;
}

inline Rows Drawn(int width, int height, const std::function<void(TCanvas&)>& draw)
{
    TBitmap picture(width, height);
    TCanvas canvas(picture);
    draw(canvas);
    return RowsOf(picture);
}

}
