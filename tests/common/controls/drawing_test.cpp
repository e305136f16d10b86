/*
 * Compares what the drawing helpers paint, pixel by pixel, with rows of letters or with a picture
 * made by plain canvas calls. Drawn() hands a canvas of the given size to a lambda and returns
 * such rows, in which a dot is a pixel left as it was. The skin tests cut their pieces from the
 * small picture that Frame() paints.
 */
#include "common/controls/drawing.h"
#include "tests/support/drawn.h"

#include <gmock/gmock.h>

namespace common {
namespace {

// Corners r, edges b, the middle white.
TBitmap Frame()
{
    TBitmap picture(6, 5);
    TCanvas canvas(picture);
    // Later fills cover earlier ones, so red is left at the corners alone. Row 0 and column 0 stay
    // outside the frame, which reveals a piece that is cut without its offset.
    canvas.FillRect({1, 1, 6, 5}, clRed);
    canvas.FillRect({2, 1, 5, 5}, clBlue);
    canvas.FillRect({1, 2, 6, 4}, clBlue);
    canvas.FillRect({2, 2, 5, 4}, clWhite);
    return picture;
}

TEST(Drawing, SkinPiecesFitAnySize)
{
    // Both points count from the corner of the place: of its 5 by 4 pixels they leave a border of
    // 1 on each side and a middle of 3 by 2. A target of 3 by 2 has no row left for the middle.
    SkinPiece const piece = SkinPiece::Cut({1, 1, 6, 5}, {1, 1}, {4, 3});
    struct {
        TRect target;
        Rows expected;
    } const cases[] = {
        {{0, 0, 5, 4}, {"rbbbr..", "booob..", "booob..", "rbbbr..", "......."}},
        {{0, 0, 7, 5}, {"rbbbbbr", "booooob", "booooob", "booooob", "rbbbbbr"}},
        {{1, 1, 4, 3}, {".......", ".rbr...", ".rbr...", ".......", "......."}},
        {{1, 1, 1, 3}, Rows(5, ".......")},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Drawn(7, 5, [&](TCanvas& canvas) { DrawSkinRect(canvas, c.target, Frame(), piece); }), c.expected);
}

TEST(Drawing, RefusesSkinPiecesThatLeaveTheirPlace)
{
    TRect const place{1, 1, 6, 5};
    // In turn: a point left of the place, one beyond its width of 5, a middle without width and a
    // place without width.
    for (SkinPiece const& piece : {SkinPiece::Cut(place, {-1, 1}, {4, 3}), SkinPiece::Cut(place, {1, 1}, {6, 3}),
             SkinPiece::Cut(place, {1, 1}, {1, 3}), SkinPiece::Cut({1, 1, 1, 5}, {0, 0}, {0, 3})})
        EXPECT_EQ(
            Drawn(3, 1, [&](TCanvas& canvas) { DrawSkinRect(canvas, {0, 0, 3, 1}, Frame(), piece); }), Rows{"..."});
}

TEST(Drawing, DashesLines)
{
    // With an end at 5 the dash that begins at 4 is still drawn whole, so pixel 5 is black too. A
    // dash of 0 makes a solid line.
    struct {
        int to;
        int dash;
        const char* expected;
    } const cases[] = {{7, 2, "##..##.."}, {5, 2, "##..##.."}, {7, 0, "#######."}, {0, 2, "........"}};
    for (auto c : cases) {
        // The line is two pixels thick.
        Rows const row{c.expected, c.expected, "........"};
        EXPECT_EQ(
            Drawn(8, 3, [&](TCanvas& canvas) { DrawDotHorizontLineRect(canvas, 0, 0, c.to, c.dash, clBlack); }), row);
    }
    EXPECT_EQ(Drawn(2, 4, [](TCanvas& canvas) { DrawDotVertLineRect(canvas, 1, 0, 4, 1, clBlack); }),
        (Rows{".#", "..", ".#", ".."}));
}

TEST(Drawing, AlignsTextByItsLetters)
{
    TFont font;
    font.height = -13;
    font.color = clBlack;
    struct {
        TKVZAlignStyle alignment;
        int top;
    } const cases[] = {{alsNone, 0}, {alsRightTop, 0}, {alsCenterCenter, 2}, {alsRightBottom, 5}};
    for (auto c : cases) {
        TBitmap drawn(60, 20), expected(60, 20);
        TCanvas canvas(drawn), other(expected);
        DrawAlignText(canvas, "Slide", drawn.Area(), font, c.alignment);
        other.Font = font;
        int const room = 60 - other.TextWidth("Slide");
        int const left = c.alignment == alsNone ? 0 : c.alignment == alsCenterCenter ? room / 2 : room;
        other.TextOut(left, c.top, "Slide");
        EXPECT_EQ(drawn, expected) << c.alignment;
    }
    // 30 rows leave room for a second line, so a break would be seen.
    TBitmap broken(60, 30), whole(60, 30);
    TCanvas canvas(broken), other(whole);
    DrawAlignText(canvas, "Day\none", broken.Area(), font, alsLeftTop);
    DrawAlignText(other, "Day one", whole.Area(), font, alsLeftTop);
    EXPECT_EQ(broken, whole) << "it is one line";
}

}
}
