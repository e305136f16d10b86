#pragma once
// Texts as they lie on the canvas: shaped once, drawn often.

#include "cairo_drawing.h"

#include <string>

namespace ui {

// A text broken into lines.
class ShapedText {
public:
    struct Wish {
        std::string text;
        TFont font; // in any colour
        bool lines = false; // line breaks end lines
        bool mnemonic = false;
        bool ellipsis = false;
        int width = -1; // where lines end, or -1
        int room = 1; // for so many lines, when an ellipsis is wanted

        bool operator==(const Wish&) const = default;
    };
    explicit ShapedText(const Wish& wish);

    // The widest line, and the heights of all.
    TSize Size() const { return size_; }
    int LineHeight() const { return line_height_; }
    // Of a text of one line.
    std::vector<TLetterSpan> LetterSpans() const;
    // In the current colour, with the top left corner in 0, 0.
    void Draw(cairo_t* cairo, TAlignment alignment) const;

private:
    // A line under or through a part of the text, on whole pixels.
    struct Bar {
        int begin;
        int end;
        int top; // seen from the letters' feet
    };
    std::string TakeMnemonics(std::string_view text);
    void DrawBars(cairo_t* cairo, PangoLayoutLine* line) const;

    std::unique_ptr<PangoLayout, base::FreeBy<g_object_unref>> layout_;
    int ascent_;
    int line_height_;
    TSize size_;
    std::vector<Bar> bars_;
};

// From a store of those that were wanted lately.
std::shared_ptr<const ShapedText> Shape(ShapedText::Wish wish);

}
