#pragma once

#include "platform/ui/draw/canvas.h"

namespace pictoreel {

using namespace ui;

// Where a text lies in its rectangle.
enum TKVZAlignStyle {
    alsNone,
    alsLeftTop,
    alsCenterTop,
    alsRightTop,
    alsLeftCenter,
    alsCenterCenter,
    alsRightCenter,
    alsLeftBottom,
    alsCenterBottom,
    alsRightBottom
};

inline TTextLayout LayoutOf(TKVZAlignStyle style)
{
    if (style == alsNone)
        return {};
    constexpr TAlignment across[] = {taLeftJustify, taCenter, taRightJustify};
    constexpr TVerticalAlignment down[] = {taAlignTop, taVerticalCenter, taAlignBottom};
    return {across[(style - 1) % 3], down[(style - 1) / 3]};
}

}
