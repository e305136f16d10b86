/*
 * Checks how the one bitmap of a skin record is cut into pictures, and how such pieces are put
 * together as frames and bars. Drawn results are compared as rows of letters, one for each pixel,
 * where a dot means that nothing was drawn. The pieces have plain colours, so a letter tells which
 * piece covered the pixel.
 */
#include "disctorch/kvz/skin/pictures.h"
#include "tests/support/drawn.h"

#include <gmock/gmock.h>

namespace disctorch {
namespace {

TEST(SkinPictures, AreCutFromOneBitmap)
{
    TBitmap bitmap = Filled({4, 2}, clRed);
    TCanvas canvas(bitmap);
    canvas.SetPixel(1, 0, clFuchsia);
    canvas.SetPixel(3, 0, clWhite);
    canvas.SetPixel(2, 1, clBlack);
    // The third place reaches over the border and is cut to the one pixel at (3, 1); the fourth
    // lies outside and gives an empty picture, as does an index past the end.
    TRect const places[] = {{0, 0, 2, 2}, {2, 0, 4, 2}, {3, 1, 9, 9}, {7, 7, 9, 9}};

    SkinPictures const plain(bitmap, places, false);
    EXPECT_EQ(RowsOf(plain[0]), (Rows{"r.", "rr"}));
    EXPECT_EQ(RowsOf(plain[2]), Rows{"r"});
    EXPECT_TRUE(plain[3].Empty());
    EXPECT_TRUE(plain[4].Empty());
    EXPECT_EQ(plain.Pieces(0, 1, 1)[0], plain[0]);

    // Of a mask only the blue counts: red hides like black.
    SkinPictures const masked(bitmap, places, true);
    // Picture 1 is the mask of picture 0. Its only white pixel is at its top right, so just that
    // pixel stays, and there fuchsia counts as a colour.
    EXPECT_EQ(RowsOf(masked.Pieces(0, 1, 1)[0]), (Rows{".?", ".."}));
}

TEST(SkinPictures, FrameTheInside)
{
    std::vector<TBitmap> pieces(8, Filled({1, 1}, clRed));
    std::fill(pieces.begin() + 4, pieces.end(), Filled({1, 1}, clBlue));
    // A clear corner shows what lies below it: the white fill without masks, but the untouched
    // canvas with them, because then only the inside is filled.
    pieces[0] = TBitmap(1, 1);

    auto const frame = [&](TRect rect, bool has_masks) {
        return Drawn(5, 3, [&](TCanvas& canvas) { DrawSkinFrame(canvas, rect, pieces, clWhite, has_masks); });
    };
    EXPECT_EQ(frame({0, 0, 5, 3}, false), (Rows{"obbbr", "booob", "rbbbr"}));
    EXPECT_EQ(frame({0, 0, 5, 3}, true), (Rows{".bbbr", "booob", "rbbbr"}));
    EXPECT_EQ(frame({1, 0, 3, 2}, true), (Rows{"..r..", ".rr..", "....."}));
    // One pixel wide, both upper corners fall on the same spot, and the red one shows through the
    // clear one.
    EXPECT_EQ(frame({1, 0, 2, 2}, true), (Rows{".r...", ".r...", "....."}));
}

TEST(SkinPictures, MakeBars)
{
    std::vector<TBitmap> const pieces{Filled({2, 1}, clRed), Filled({1, 1}, clWhite), Filled({1, 1}, clBlue)};
    struct {
        TRect rect;
        bool full;
        // Ends keep their length and the middle takes the rest: 5 - 2 - 1 = 2 white pixels. In a
        // width of 2 the ends alone need 3, so red loses a pixel and blue stays whole. Unless full
        // is set, the bar keeps its own height of one row.
        Rows expected;
    } const cases[] = {
        {{0, 0, 5, 2}, false, {"rroob", "....."}},
        {{0, 0, 5, 2}, true, {"rroob", "rroob"}},
        {{1, 0, 3, 2}, true, {".rb..", ".rb.."}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Drawn(5, 2, [&](TCanvas& canvas) { DrawSkinBarHorz(canvas, c.rect, pieces, c.full); }), c.expected);
    EXPECT_EQ(Drawn(2, 4, [&](TCanvas& canvas) { DrawSkinBarVert(canvas, {0, 0, 2, 4}, pieces, true); }),
        (Rows{"rr", "oo", "oo", "bb"}));
}

TEST(SkinPictures, AreAveragedWhereTheyAreStretched)
{
    TBitmap middle = Filled({2, 1}, clRed);
    TCanvas(middle).SetPixel(1, 0, clBlue);
    std::vector<TBitmap> const pieces{{}, middle, {}};
    TBitmap picture(1, 1);
    TCanvas canvas(picture);
    DrawSkinBarHorz(canvas, picture.Area(), pieces, true);
    // The empty ends take no room, so two pixels shrink into one: half of FF is 80 for both red
    // and blue.
    EXPECT_EQ(picture.Pixel(0, 0), 0xFF800080);
}

}
}
