#pragma once
// Ways to make a new picture from an old one.

#include "effect.h"

#include <algorithm>

namespace images {

// make_row(y, row) sets the three colours of each pixel of a row; alpha stays.
template <class MakeRow>
Frame ForEachRow(const Frame& picture, const MakeRow& make_row)
{
    Frame const changed = media::MakeLike(*picture);
    if (!changed)
        return nullptr;
    PixelView const from = media::View(*picture);
    PixelTarget const to = media::Target(*changed);
    for (int32_t y = 0; y < to.height; y++) {
        const uint8_t* const old = from.Row(y);
        uint8_t* const row = to.Row(y);
        make_row(y, row);
        for (int32_t x = 0; x < to.width; x++)
            row[x * 4 + 3] = old[x * 4 + 3];
    }
    return changed;
}

// change(x, y, old, changed) does so for each pixel, row by row and from the left.
template <class Change>
Frame ForEachPixel(const Frame& picture, const Change& change)
{
    PixelView const from = media::View(*picture);
    return ForEachRow(picture, [&](int32_t y, uint8_t* pixel) {
        const uint8_t* old = from.Row(y);
        for (int32_t x = 0; x < from.width; x++, old += 4, pixel += 4)
            change(x, y, old, pixel);
    });
}

// Where the middle of a pixel lies, in shares of the picture's height, so that patterns look alike at all sizes.
struct Places {
    explicit Places(const Frame& picture)
        : shape(std::clamp(media::ShapeOf(*picture), 0.01, 100.0))
        , wide(shape / picture->Width())
        , high(1.0 / picture->Height())
    {
    }
    double X(int32_t x) const { return (x + 0.5) * wide; }
    double Y(int32_t y) const { return (y + 0.5) * high; }

    double shape; // how wide the whole picture is
    double wide; // a pixel
    double high;
};

// Blurred by a share of its height.
Frame BlurFrame(const Frame& picture, double radius);

template <class Number>
uint8_t ToColor(Number value)
{
    return static_cast<uint8_t>(std::clamp<Number>(value, 0, 255));
}

// How bright the eye sees a pixel, from 0 to 255.
inline int LightOf(const uint8_t* pixel)
{
    return (pixel[0] * 18 + pixel[1] * 183 + pixel[2] * 55) / 256;
}

}
