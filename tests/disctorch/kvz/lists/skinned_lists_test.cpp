/*
 * Checks which parts of a skin two list controls use for their frame, header, check boxes and
 * colours. The fixture puts together records whose pictures have one colour each, so that a single
 * pixel tells which record and picture it came from. The tests attach the skin to a control and
 * then look at pixels and item positions.
 */
#include "../controls/skinned_desk.h"
#include "disctorch/kvz/lists/kvzchecklistbox.h"
#include "disctorch/kvz/lists/kvzlistview.h"

namespace disctorch {
namespace {

class SkinnedListsTest : public SkinnedDesk {
protected:
    SkinnedListsTest()
    {
        // The list view has frame pictures of its own and links only to Check, while the check
        // list box below gets its frame through a link.
        auto list_pictures = Frame();
        for (TColor color : {clSilver, clWhite, clGray})
            list_pictures.insert(list_pictures.end(), 3, Filled({2, 21}, color));
        list_pictures.insert(list_pictures.end(), 4, Filled({1, 21}, clBlack));

        std::vector<KvzSkinRecord> records{
            Record("Frame", {Hex(0x010101), Hex(0x020202)}),
            Record("Check"),
            Record("TKVZListView", {Hex(0x010101), Hex(0x020202), Hex(0x030303), Hex(0x040404)}),
            Record("TKVZCheckListBox", {Hex(0x050505), Hex(0x060606)}),
        };
        records[0].SetPictures(Frame(), false);
        records[1].SetPictures(std::vector(6, Filled({9, 9}, clBlack)), false);
        records[2].SetPictures(list_pictures, false);
        records[2].links = {{"Check", ""}};
        records[3].links = {{"Frame", ""}, {"Check", ""}};
        PutOn(std::move(records));
    }

    // 3 pixels wide and 4 high, blue and then red.
    static std::vector<TBitmap> Frame()
    {
        std::vector<TBitmap> pictures;
        for (TColor color : {clBlue, clRed}) {
            pictures.insert(pictures.end(), 4, Filled({3, 4}, color));
            pictures.insert(pictures.end(), 2, Filled({1, 4}, color));
            pictures.insert(pictures.end(), 2, Filled({3, 1}, color));
        }
        return pictures;
    }
};

TEST_F(SkinnedListsTest, AListViewTakesFrameHeaderAndColours)
{
    auto* const list = Add<TKVZListView>(&form, {0, 0, 200, 150});
    list->SetSkinContainer(&container);
    list->Columns.Add()->SetWidth(100);
    list->Items.Add()->SetCaption("item");
    list->SetItemIndex(0);
    list->SetFocus();

    // The left side of the frame is 3 pixels wide, its top 4 high, and the header pictures are 21
    // high.
    EXPECT_EQ(list->GetItemRect(0).TopLeft(), (TPoint{3, 4 + 21}));
    // The list has the focus and so shows the second half of the frame pictures, the red one.
    EXPECT_EQ(PixelOf(list, {0, 70}), clRed);
    EXPECT_EQ(PixelOf(list, {150, 10}), clWhite);
    EXPECT_EQ(PixelOf(list, {7, 27}), Hex(0x030303));
    EXPECT_EQ(PixelOf(list, {150, 100}), Hex(0x020202));

    // The header goes on above the scroll bar.
    for (int i = 0; i < 20; i++)
        list->Items.Add();
    // The column has to reach beyond x = 190, or the click there would meet no column.
    list->Columns[0]->SetWidth(300);
    int clicked = 0;
    list->OnColumnClick = [&](auto...) { clicked++; };
    person.Click({list, {190, 10}});
    EXPECT_EQ(clicked, 1);
    EXPECT_TRUE(list->Items[0]->Selected());

    list->SetSkinContainer(nullptr);
    EXPECT_EQ(list->GetItemRect(0).left, 2);
}

TEST_F(SkinnedListsTest, ACheckListHasFrameAndBoxesInLinks)
{
    auto* const box = Add<TKVZCheckListBox>(&form, {0, 0, 200, 150});
    box->TabStop = false;
    box->SetSkinContainer(&container);
    box->Items.Add("item");
    EXPECT_EQ(PixelOf(box, {0, 70}), clBlue);
    EXPECT_EQ(PixelOf(box, {100, 6}), Hex(0x050505));
    // The ground takes its colour from the linked Frame record, whereas the item above took its
    // own from the record of the box.
    EXPECT_EQ(PixelOf(box, {100, 100}), Hex(0x010101));
}

}
}
