/*
 * Checks the size, place, breaking, turning and color of drawn text. Tests measure a text with
 * TextExtent or LayoutExtent, draw it, and have InkOf find the pixels it touched, so that little
 * depends on the exact shape of the letters. Letters may reach slightly out of their measured box,
 * so the boxes are widened by one pixel with Inset(-1).
 */
#include "tests/support/drawn.h"

#include <gmock/gmock.h>

namespace ui {
namespace {

// The smallest rectangle around what was drawn.
TRect InkOf(const TBitmap& picture)
{
    // Starts empty, and the union with an empty rectangle has to give the other one; otherwise the
    // result would always reach to the corner at 0, 0. A blank picture gives an empty rectangle.
    TRect ink;
    for (int y = 0; y < picture.Height(); y++) {
        for (int x = 0; x < picture.Width(); x++) {
            if (picture.Pixel(x, y) != 0)
                ink = ink | TRect{x, y, x + 1, y + 1};
        }
    }
    return ink;
}

bool Within(const TRect& inner, const TRect& outer)
{
    // The union equals the outer rectangle just when the inner one adds nothing to it.
    return (inner | outer) == outer;
}

TEST(Text, SizesAddUp)
{
    TBitmap picture(1, 1);
    TCanvas canvas(picture);
    for (const char* name : {"MS Sans Serif", "Tahoma", "Arial"}) {
        canvas.Font.name = name;
        // Pairs such as A and V would move closer together in a font with kerning; equal sums show
        // that the width of a text can be added up from its pieces, across scripts too. The first
        // pair sets the type for the other braces.
        for (auto [first, second] :
            {std::pair("KVZ", "CheckBox"), {"A", "VATAR"}, {"Слайд", "-шоу"}, {"写真", "DVD"}}) {
            int const sum = canvas.TextWidth(first) + canvas.TextWidth(second);
            EXPECT_EQ(canvas.TextWidth(std::string(first) + second), sum) << name << first;
        }
        EXPECT_EQ(canvas.TextHeight("写真"), canvas.TextHeight("x"));
    }
    for (int height : {11, 14, 20}) {
        canvas.Font.height = height;
        // A positive height is the height of the whole line.
        EXPECT_EQ(canvas.TextHeight("x"), height);
    }
}

TEST(Text, KeepsToItsRectangle)
{
    TBitmap picture(200, 100);
    TCanvas canvas(picture);
    TRect const rect{40, 20, 160, 80};
    TSize const text = canvas.TextExtent("Slide");
    for (auto horizontal : {taLeftJustify, taCenter, taRightJustify}) {
        for (auto vertical : {taAlignTop, taVerticalCenter, taAlignBottom}) {
            canvas.Clear(picture.Area());
            canvas.TextRect(rect, "Slide", {horizontal, vertical});
            // The rectangle runs from 40 to 160 and from 20 to 80, so its center is 100, 50. Half
            // of the text's size is taken off that, rounded down.
            int const x = horizontal == taLeftJustify ? 40
                : horizontal == taCenter              ? 100 - text.width / 2
                                                      : 160 - text.width;
            int const y = vertical == taAlignTop ? 20
                : vertical == taVerticalCenter   ? 50 - text.height / 2
                                                 : 80 - text.height;
            TRect const ink = InkOf(picture);
            EXPECT_TRUE(Within(ink, TRect::At({x, y}, text).Inset(-1))) << horizontal << vertical;
            // An empty picture would also pass as within, so the ink has to fill nearly the whole
            // width.
            EXPECT_GT(ink.Width(), text.width - 4);
        }
    }
}

TEST(Text, BreaksAndShortensLongLines)
{
    TBitmap picture(100, 100);
    TCanvas canvas(picture);
    std::string const text = "A caption that is much too long for one line";
    int const line = canvas.TextHeight(text);

    TSize const wrapped = canvas.LayoutExtent(text, 80, {.wrap = true});
    EXPECT_LE(wrapped.width, 80);
    EXPECT_GE(wrapped.height, 3 * line);
    TSize const shortened = canvas.LayoutExtent(text, 80, {.ellipsis = true});
    EXPECT_LE(shortened.width, 80);
    EXPECT_EQ(shortened.height, line);
    // Line breaks count without wrapping too, and so does the empty line, which makes four.
    // TextHeight, in contrast, gives the height of one line whatever the text holds.
    EXPECT_EQ(canvas.LayoutExtent("one\ntwo\n\nfour", 80, {}).height, 4 * line);
    EXPECT_EQ(canvas.TextHeight("one\ntwo"), line);
}

TEST(Text, OnlyLettersThatAreSeenAreUnderlined)
{
    // At width 60 the end of the text gives way to the ellipsis, so the mark of the hidden d must
    // leave no underline behind. The V at the start is still seen, and at 200 the whole text fits,
    // so there the underline has to show.
    auto const drawn = [](std::string_view text, int width) {
        TBitmap picture(width, 20);
        TCanvas(picture).TextRect(picture.Area(), text, {.ellipsis = true, .mnemonic = true});
        return picture;
    };
    EXPECT_EQ(drawn("Verify the &disc", 60), drawn("Verify the disc", 60));
    EXPECT_NE(drawn("&Verify the disc", 60), drawn("Verify the disc", 60));
    EXPECT_NE(drawn("Verify the &disc", 200), drawn("Verify the disc", 200));
}

TEST(Text, TurnsAboutItsPlace)
{
    TBitmap picture(200, 200);
    TCanvas canvas(picture);
    auto const [width, height] = canvas.TextExtent("Slideshow");
    canvas.TextOut(100, 100, "Slideshow", ttUp);
    // The upper left corner of the text stays at 100, 100. Turned up, the text runs to smaller y
    // and its lines grow to the right; turned down, it runs to larger y and they grow to the left.
    EXPECT_TRUE(Within(InkOf(picture), TRect{100, 100 - width, 100 + height, 100}.Inset(-1)));
    canvas.Clear(picture.Area());
    canvas.TextOut(100, 100, "Slideshow", ttDown);
    EXPECT_TRUE(Within(InkOf(picture), TRect{100 - height, 100, 100, 100 + width}.Inset(-1)));
}

TEST(Text, PlainLettersHaveOneColor)
{
    TBitmap picture(400, 40);
    TCanvas canvas(picture);
    // Without smoothing there are no shades in between: a pixel is untouched or fully red, at both
    // font heights.
    canvas.Font.smooth = false;
    canvas.Font.color = clRed;
    canvas.TextOut(0, 0, "Slide Слайд 写真");
    canvas.Font.height = -20;
    canvas.TextOut(0, 15, "Slide Слайд 写真");
    for (int y = 0; y < 40; y++) {
        for (int x = 0; x < 400; x++)
            ASSERT_TRUE(picture.Pixel(x, y) == 0 || picture.Pixel(x, y) == 0xFFFF0000);
    }
}

TEST(Text, MarksMnemonics)
{
    TBitmap picture(100, 40);
    TCanvas canvas(picture);
    TTextLayout const menu{.mnemonic = true};
    // A single & vanishes and marks the next letter, a double one stands for itself, and one at
    // the very end is dropped. Width 0 sets no limit here, as nothing wraps.
    EXPECT_EQ(canvas.LayoutExtent("Sa&ve && close&", 0, menu), canvas.TextExtent("Save & close"));
    canvas.TextRect(picture.Area(), "&x", menu);
    TRect const marked = InkOf(picture);
    canvas.Clear(picture.Area());
    canvas.TextRect(picture.Area(), "x", menu);
    // An x has no part below the line, so the underline is what reaches lower.
    EXPECT_GT(marked.bottom, InkOf(picture).bottom);
}

TEST(Text, BrokenBytesShowAsSuch)
{
    TBitmap picture(100, 40);
    TCanvas canvas(picture);
    // The byte 0xFF never occurs in valid UTF-8, yet it has to take up room. The literal is split
    // because b would otherwise be read as a further hexadecimal digit.
    EXPECT_GT(canvas.TextWidth("a\xFF"
                               "b"),
        canvas.TextWidth("ab"));
    // The length is given because a C string would end at the zero byte. Something after the a has
    // to count.
    EXPECT_GT(canvas.TextWidth(std::string_view("a\0b", 3)), canvas.TextWidth("a"));
}

}
}
