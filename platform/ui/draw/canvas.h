#pragma once

#include "bitmap.h"
#include "font.h"

#include <cstdlib>
#include <span>
#include <string_view>

namespace ui {

enum TAlignment { taLeftJustify, taRightJustify, taCenter };
enum TVerticalAlignment { taAlignTop, taAlignBottom, taVerticalCenter };

// How a text lies in its rectangle. Lines end at line breaks; with wrap also where the rectangle does.
struct TTextLayout {
    TAlignment horizontal = taLeftJustify;
    TVerticalAlignment vertical = taAlignTop;
    bool wrap = false;
    bool ellipsis = false; // what does not fit ends in "..."
    bool mnemonic = false; // "&" underlines the letter behind it, "&&" is one "&"
};

// From where the reader meets a letter to where they leave it: in Hebrew and Arabic words from right to left.
struct TLetterSpan {
    int begin;
    int end;
    int Width() const { return std::abs(end - begin); }
};

enum TTextTurn { ttNone, ttUp, ttDown }; // read upwards (90 degrees) or downwards

// Draws on a bitmap at any time. Colours go with each call, so no call depends on one before it; only the font, the
// origin and the clip stay until they are changed. A shape without area draws nothing.
class TCanvas {
public:
    explicit TCanvas(TBitmap& bitmap) : bitmap_(&bitmap) { }
    TBitmap& Bitmap() const { return *bitmap_; }

    TFont Font;

    // Areas, exact to the pixel.
    void Clear(const TRect& rect); // see-through
    void FillRect(const TRect& rect, TColor color);
    void FrameRect(const TRect& rect, TColor color) { FrameRect(rect, color, color); } // one pixel wide, inside
    void FrameRect(const TRect& rect, TColor left_and_top, TColor right_and_bottom); // raised or sunken
    void RoundRect(const TRect& rect, int diameter, TColor border, TColor inside); // either may be clNone
    void RoundRect(const TRect& rect, TSize corner, TColor border, TColor inside);
    void Polygon(std::span<const TPoint> corners, TColor border, TColor inside);
    void Ellipse(const TRect& rect, TColor border, TColor inside);
    // From the first colour to just before the second, row by row or column by column.
    void GradientDown(const TRect& rect, TColor from, TColor to);
    void GradientRight(const TRect& rect, TColor from, TColor to);
    // Darkens or lightens what is there by inverting it; doing it twice changes nothing.
    void Invert(const TRect& rect);
    void FocusRect(const TRect& rect); // every second pixel of the frame, inverted

    // Lines of one pixel; the end point is not drawn.
    void Line(TPoint from, TPoint to, TColor color);
    void Polyline(std::span<const TPoint> points, TColor color);
    void DottedLine(TPoint from, TPoint to, TColor color); // every second pixel from the start
    TColor Pixel(int x, int y) const; // clNone where nothing is
    void SetPixel(int x, int y, TColor color);

    // Pictures. See-through pixels mix with what is there.
    void Draw(int x, int y, const TBitmap& picture);
    void Draw(int x, int y, const TBitmap& picture, const TRect& part, uint8_t opacity = 255);
    // Takes the nearest pixel: for exact copies and the pieces of the skin pack.
    void StretchDraw(const TRect& target, const TBitmap& picture, const TRect& part);
    // Takes the mean of what a pixel covers: for all else.
    void SmoothDraw(const TRect& target, const TBitmap& picture, const TRect& part);
    // Replaces what is there, see-through pixels too.
    void Copy(int x, int y, const TBitmap& picture, const TRect& part);

    // Text in Font.
    TSize TextExtent(std::string_view text) const;
    int TextWidth(std::string_view text) const { return TextExtent(text).width; }
    int TextHeight(std::string_view text) const { return TextExtent(text).height; }
    // How wide the text is before each letter (code point), and all of it.
    std::vector<int> LetterPlaces(std::string_view text) const;
    // Where each letter lies in a line.
    std::vector<TLetterSpan> LetterSpans(std::string_view text) const;
    // The size that the text takes in a rectangle of this width.
    TSize LayoutExtent(std::string_view text, int width, const TTextLayout& layout) const;
    void TextOut(int x, int y, std::string_view text, TTextTurn turn = ttNone);
    void TextRect(const TRect& rect, std::string_view text, const TTextLayout& layout = {});

    // All coordinates count from the origin; nothing is drawn outside the clip, which is inside the bitmap.
    TPoint Origin() const { return origin_; }
    void SetOrigin(TPoint origin) { origin_ = origin; }
    TRect Clip() const; // as seen from the origin
    void SetClip(const TRect& clip);
    void ResetClip();

private:
    friend class TCanvasPart;
    // What can be seen of an area, in the bitmap's own coordinates.
    TRect Visible(const TRect& area) const { return area.Moved(origin_) & clip_ & bitmap_->Area(); }

    TBitmap* bitmap_;
    TPoint origin_;
    TRect clip_{0, 0, 1 << 24, 1 << 24};
};

// Narrows the clip, and moves the origin by its place, for as long as it lives.
class TCanvasPart {
public:
    TCanvasPart(TCanvas& canvas, const TRect& part);
    ~TCanvasPart();
    TCanvasPart(const TCanvasPart&) = delete;
    void operator=(const TCanvasPart&) = delete;

private:
    TCanvas& canvas_;
    TPoint const origin_;
    TRect const clip_;
};

}
