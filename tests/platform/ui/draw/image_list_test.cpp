/*
 * Checks how an image list cuts a wide bitmap into pictures of its own size, draws them in their
 * states and tells listeners of changes and of its end.
 */
#include "platform/ui/draw/image_list.h"
#include "tests/support/drawn.h"

#include <gmock/gmock.h>

namespace ui {
namespace {

TEST(ImageList, CutsRowsIntoPictures)
{
    TBitmap row(5, 1);
    TCanvas canvas(row);
    canvas.FillRect({0, 0, 2, 1}, clRed);
    canvas.FillRect({2, 0, 4, 1}, clFuchsia);
    canvas.SetPixel(3, 0, clBlue);

    // Five columns give two pictures of width 2; the fifth is too narrow for another, and the
    // missing second row stays clear. Add returns the index of the first new picture, so the
    // second call gives 2.
    TImageList list(nullptr, 2, 2);
    EXPECT_EQ(list.Add(row), 0);
    EXPECT_EQ(list.AddMasked(row, clFuchsia), 2);
    EXPECT_EQ(list.Count(), 4);
    EXPECT_EQ(RowsOf(list[0]), (Rows{"rr", ".."}));
    EXPECT_EQ(RowsOf(list[1]), (Rows{"?b", ".."}));
    EXPECT_EQ(RowsOf(list[3]), (Rows{".b", ".."}));
    // An index past the end gives an empty picture.
    EXPECT_TRUE(list[4].Empty());

    list.SetSize(3, 3);
    EXPECT_EQ(list.Count(), 0);
}

TEST(ImageList, DrawsStates)
{
    TBitmap red(1, 1);
    TCanvas(red).SetPixel(0, 0, clRed);
    TImageList list(nullptr, 1, 1);
    list.Add(red);

    TBitmap picture(4, 1);
    TCanvas canvas(picture);
    canvas.FillRect(picture.Area(), clWhite);
    list.Draw(canvas, 0, 0, 0);
    list.Draw(canvas, 1, 0, 0, false);
    list.DrawBlended(canvas, 2, 0, 0, clBlue);
    // Index -1 stands for no picture, so the white ground stays.
    list.Draw(canvas, 3, 0, -1);
    EXPECT_EQ(canvas.Pixel(0, 0), clRed);
    EXPECT_NEAR(RedOf(canvas.Pixel(1, 0)), (76 + 255) / 2, 1);
    EXPECT_EQ(canvas.Pixel(2, 0), Rgb(128, 0, 128));
    EXPECT_EQ(canvas.Pixel(3, 0), clWhite);
}

TEST(ImageList, TellsOfChangesAndOfItsEnd)
{
    int told = 0;
    auto* const list = new TImageList(nullptr, 1, 1);
    list->OnChange.Add([&] { told++; });
    list->Add(TBitmap(1, 1));
    EXPECT_EQ(told, 1);
    delete list;
    // The second notice comes from the deletion itself, so that users of the list can let go of
    // it.
    EXPECT_EQ(told, 2);
}

}
}
