/*
 * Draws on tiny pictures and compares the result pixel by pixel. Drawn() makes a picture of the
 * given size, passes its canvas to a function and returns the pixels as rows of letters, so that
 * tables of name, function and expected rows can go through one loop. Where letters are too
 * coarse, tests compare whole bitmaps or single colors instead.
 */
#include "platform/ui/draw/region.h"
#include "tests/support/drawn.h"

#include <gmock/gmock.h>

namespace ui {
namespace {

using testing::ElementsAre;

TEST(Canvas, DrawsShapesToThePixel)
{
    // A rectangle ends before its right and bottom edges: {1, 0, 3, 2} fills columns 1 and 2 of
    // rows 0 and 1. A line leaves out its last point, so one to itself draws nothing. A polygon's
    // border includes its corners, but without a border its fill ends like a rectangle, 4 by 3 for
    // the corners from 0, 0 to 4, 3.
    struct {
        const char* name;
        std::function<void(TCanvas&)> draw;
        Rows expected;
    } const cases[] = {
        {"fill", [](TCanvas& c) { c.FillRect({1, 0, 3, 2}, clBlack); }, {".##..", ".##..", ".....", "....."}},
        {"inverted rectangle", [](TCanvas& c) { c.FillRect({3, 2, 1, 0}, clBlack); }, Rows(4, ".....")},
        {"fill beyond the edges", [](TCanvas& c) { c.FillRect({-9, 2, 99, 99}, clRed); },
            {".....", ".....", "rrrrr", "rrrrr"}},
        {"frame", [](TCanvas& c) { c.FrameRect({0, 0, 4, 3}, clBlack); }, {"####.", "#..#.", "####.", "....."}},
        {"raised frame", [](TCanvas& c) { c.FrameRect({0, 0, 4, 3}, clWhite, clBlack); },
            {"oooo.", "o..#.", "####.", "....."}},
        {"rounded box", [](TCanvas& c) { c.RoundRect({0, 0, 5, 4}, 3, clBlack, clWhite); },
            {".###.", "#ooo#", "#ooo#", ".###."}},
        {"line to the right", [](TCanvas& c) { c.Line({1, 1}, {4, 1}, clRed); }, {".....", ".rrr.", ".....", "....."}},
        {"line up", [](TCanvas& c) { c.Line({2, 3}, {2, 0}, clRed); }, {".....", "..r..", "..r..", "..r.."}},
        {"line to itself", [](TCanvas& c) { c.Line({2, 2}, {2, 2}, clRed); }, Rows(4, ".....")},
        {"diagonal", [](TCanvas& c) { c.Line({0, 3}, {3, 0}, clRed); }, {".....", "..r..", ".r...", "r...."}},
        {"slope", [](TCanvas& c) { c.Line({0, 0}, {4, 2}, clRed); }, {"rr...", "..rr.", ".....", "....."}},
        {"dots", [](TCanvas& c) { c.DottedLine({0, 0}, {5, 0}, clRed); }, {"r.r.r", ".....", ".....", "....."}},
        {"polygon", [](TCanvas& c) { c.Polygon(std::vector<TPoint>{{0, 0}, {4, 0}, {2, 2}}, clBlack, clWhite); },
            {"#####", ".#o#.", "..#..", "....."}},
        {"polygon without border",
            [](TCanvas& c) { c.Polygon(std::vector<TPoint>{{0, 0}, {4, 0}, {4, 3}, {0, 3}}, clNone, clWhite); },
            {"oooo.", "oooo.", "oooo.", "....."}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Drawn(5, 4, c.draw), c.expected) << c.name;
}

TEST(Canvas, RoundsCornersAsRegionsAreCut)
{
    EXPECT_EQ(Drawn(8, 7, [](TCanvas& c) { c.RoundRect(c.Clip(), 5, clBlack, clWhite); }),
        (Rows{"..####..", ".#oooo#.", "#oooooo#", "#oooooo#", "#oooooo#", ".#oooo#.", "..####.."}));

    // The diameters go beyond the height of 17, so corners larger than the box are covered too.
    // Filling, cutting by a region and drawing with a border have to agree on each pixel;
    // otherwise something cut to the region would lose bits of its border or show what lies behind
    // it.
    for (int diameter = 0; diameter < 25; diameter++) {
        TRect const rect{0, 0, 20, 17};
        TRegion const region = TRegion::Rounded(rect, diameter);
        auto const filled = Drawn(20, 17, [&](TCanvas& c) { c.RoundRect(rect, diameter, clNone, clBlack); });
        auto const cut = Drawn(20, 17, [&](TCanvas& c) {
            for (const TRect& part : region.Rects())
                c.FillRect(part, clBlack);
        });
        auto outline = Drawn(20, 17, [&](TCanvas& c) { c.RoundRect(rect, diameter, clBlack, clBlack); });
        EXPECT_EQ(cut, filled) << diameter;
        EXPECT_EQ(outline, filled) << diameter;
    }
}

TEST(Canvas, GradientsStopBeforeTheLastColor)
{
    TBitmap picture(4, 1);
    TCanvas canvas(picture);
    // Pixel x takes the first color plus x quarters of the difference, with fractions cut off: red
    // goes 0, 2.5, 5, 7.5 and is stored as 0, 2, 5, 7. The last color would belong to pixel 4,
    // just beyond the edge.
    canvas.GradientRight({0, 0, 4, 1}, Rgb(0, 100, 255), Rgb(10, 0, 255));
    std::vector<TColor> colors;
    for (int x = 0; x < 4; x++)
        colors.push_back(canvas.Pixel(x, 0));
    EXPECT_THAT(colors, ElementsAre(Rgb(0, 100, 255), Rgb(2, 75, 255), Rgb(5, 50, 255), Rgb(7, 25, 255)));
}

TEST(Canvas, FocusFrameVanishesWhenDrawnTwice)
{
    for (TColor ground : {clNone, clWhite, Rgb(10, 20, 30)}) {
        TBitmap before(7, 7);
        TCanvas(before).FillRect(before.Area(), ground);
        TBitmap picture = before;
        TCanvas canvas(picture);
        // The first drawing has to change something and the second has to restore each pixel
        // exactly, transparency included. Callers can then remove the frame without painting what
        // is below it.
        canvas.FocusRect({1, 1, 6, 5});
        EXPECT_NE(picture, before);
        canvas.FocusRect({1, 1, 6, 5});
        EXPECT_EQ(picture, before);
    }
}

TEST(Canvas, DrawsPartsOfPictures)
{
    // Red at the upper left, blue at the lower right, and the other two pixels clear.
    TBitmap picture(2, 2);
    TCanvas canvas(picture);
    canvas.SetPixel(0, 0, clRed);
    canvas.SetPixel(1, 1, clBlue);

    // Draw lets the white ground show through clear pixels, whereas Copy puts the clear pixels
    // themselves into the target, hence the dots. A source area larger than the picture keeps its
    // offset: starting at -1, -1, it puts the red pixel at 1, 1.
    struct {
        const char* name;
        std::function<void(TCanvas&)> draw;
        Rows expected;
    } const cases[] = {
        {"mixed", [&](TCanvas& c) { c.Draw(1, 0, picture); }, {"oroo", "oobo", "oooo"}},
        {"beyond the corner", [&](TCanvas& c) { c.Draw(-1, -1, picture); }, {"booo", "oooo", "oooo"}},
        {"more than there is", [&](TCanvas& c) { c.Draw(0, 0, picture, {-1, -1, 9, 9}); }, {"oooo", "oroo", "oobo"}},
        {"copied", [&](TCanvas& c) { c.Copy(1, 0, picture, picture.Area()); }, {"or.o", "o.bo", "oooo"}},
        {"nearest pixels", [&](TCanvas& c) { c.StretchDraw({0, 0, 4, 2}, picture, {0, 1, 2, 2}); },
            {"oobb", "oobb", "oooo"}},
        {"in a part",
            [&](TCanvas& c) {
                // The part moves the origin to 2, 1 and clips to one column of two rows. Red lands
                // on its first pixel, blue would land at 3, 2 and is cut off, and the wide fill
                // blackens just the pixel at 2, 2.
                TCanvasPart const part(c, {2, 1, 3, 3});
                c.Draw(0, 0, picture);
                c.FillRect({-5, 1, 5, 5}, clBlack);
            },
            {"oooo", "ooro", "oo#o"}},
    };
    for (const auto& c : cases) {
        auto const drawn = Drawn(4, 3, [&](TCanvas& canvas) {
            canvas.FillRect(canvas.Clip(), clWhite);
            c.draw(canvas);
        });
        EXPECT_EQ(drawn, c.expected) << c.name;
    }
}

TEST(Canvas, KeepsItsWholeClipWhenThePictureGrows)
{
    TBitmap picture(1, 1);
    TCanvas canvas(picture);
    {
        // When the part ends, the canvas has to return to being unlimited, not to the 1 by 1 area
        // the picture had then. Otherwise the fill after the growth would stop at the first pixel.
        TCanvasPart const part(canvas, {0, 0, 1, 1});
    }
    picture.SetSize(3, 1);
    canvas.FillRect({0, 0, 9, 9}, clRed);
    EXPECT_THAT(RowsOf(picture), ElementsAre("rrr"));
}

TEST(Canvas, SmoothScalingTakesTheMean)
{
    TBitmap stripes(64, 64);
    TCanvas canvas(stripes);
    for (int x = 0; x < 64; x += 2)
        canvas.FillRect({x, 0, x + 1, 64}, clWhite);
    TBitmap small(16, 16);
    // Each small pixel covers four columns of the source, two white and two clear, so its alpha,
    // the top byte, is half of 255. Taking the nearest pixel would give 0 or 255.
    TCanvas(small).SmoothDraw(small.Area(), stripes, stripes.Area());
    for (int x = 0; x < 16; x++)
        EXPECT_NEAR(small.Pixel(x, 8) >> 24, 128, 1) << x;
}

}
}
