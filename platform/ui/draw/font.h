#pragma once

#include "color.h"

#include "platform/ui/core/set.h"

#include <string>

namespace ui {

enum TFontStyle { fsBold, fsItalic, fsUnderline, fsStrikeOut };
using TFontStyles = Set<TFontStyle>;

// A plain value. To change one property of a control's font: label->Font = label->Font->With(fsBold).
struct TFont {
    std::string name = "MS Sans Serif";
    int height = -11; // of the letters when negative, of a line when positive
    TFontStyles style;
    TColor color = clWindowText;
    // Plain letters have pixels of one colour only: for text whose surroundings are cut out by a key colour.
    bool smooth = true;

    TFont With(TColor other) const
    {
        TFont font = *this;
        font.color = other;
        return font;
    }
    TFont With(TFontStyles other) const
    {
        TFont font = *this;
        font.style = other;
        return font;
    }
    // A single style is a number too, and would count as a colour.
    TFont With(TFontStyle other) const { return With(TFontStyles(other)); }
    bool operator==(const TFont&) const = default;
};

}
