/*
 * Drives a check list box of ten items with clicks, drags, keys, wheel and the clock, and checks
 * which items are selected, which one is current and which are ticked. These are separate things:
 * the arrow keys move the current item, the selection follows it or not by MultiSelect and
 * ExtendedSelect, and the tick belongs to the item. Rows are addressed by their place in the box,
 * so after scrolling the same row holds another item.
 */
#include "../../../platform/ui/control/desk.h"
#include "disctorch/kvz/lists/kvzchecklistbox.h"

#include <functional>

namespace disctorch {
namespace {

using namespace ui;
using testing::ElementsAre;
using testing::IsEmpty;

// Seven rows of 13 pixels.
class CheckListBoxTest : public Desk {
protected:
    CheckListBoxTest()
    {
        for (char letter = '0'; letter <= '9'; letter++)
            box->Items.Add(std::string("item ") + letter);
        Application().ProcessMessages();
    }

    static TPoint Row(int row) { return {50, 2 + row * 13 + 6}; }
    void Click(int row, TShiftState holding = {})
    {
        person.holding = holding;
        person.Click({box, Row(row)});
        person.holding = {};
    }
    std::vector<int> Selected()
    {
        std::vector<int> selected;
        for (int i = 0; i < box->Items.Count(); i++)
            if (box->Items.Selected(i))
                selected.push_back(i);
        return selected;
    }

    TKVZCheckListBox* const box = Add<TKVZCheckListBox>(&form, {0, 0, 150, 100});
};

TEST_F(CheckListBoxTest, OneIsSelectedAtATime)
{
    Click(3);
    std::vector<std::pair<int, bool>> told;
    box->OnSelect = [&](TComponent*, int index, bool selected) { told.emplace_back(index, selected); };
    person.Key(VK_DOWN);
    EXPECT_THAT(told, ElementsAre(std::pair(3, false), std::pair(4, true)));
    person.Key(VK_END);
    told.clear();
    person.Key(VK_END);
    EXPECT_THAT(told, IsEmpty());
    EXPECT_EQ(box->ItemIndex(), 9);
    box->SetItemIndex(99);
    EXPECT_EQ(box->ItemIndex(), -1);
    EXPECT_THAT(Selected(), IsEmpty());
}

TEST_F(CheckListBoxTest, EachPressSelectsOneMoreOrLess)
{
    box->MultiSelect = true;
    Click(0);
    Click(1);
    Click(3);
    // Row 0 is missing because it was selected from the start, and the press on it took it off.
    EXPECT_THAT(Selected(), ElementsAre(1, 3));
    Click(3);
    person.Key(VK_DOWN);
    EXPECT_THAT(Selected(), ElementsAre(1));
    EXPECT_EQ(box->ItemIndex(), 4);
    person.Key(VK_SPACE);
    EXPECT_THAT(Selected(), ElementsAre(1, 4));
    EXPECT_FALSE(box->Items.Checked(4));
}

TEST_F(CheckListBoxTest, ExtendedSelectionFollowsTheModifiers)
{
    box->MultiSelect = true;
    box->ExtendedSelect = true;
    Click(2);
    Click(5, ssShift);
    EXPECT_THAT(Selected(), ElementsAre(2, 3, 4, 5));
    person.Key(VK_DOWN, ssShift);
    EXPECT_THAT(Selected(), ElementsAre(2, 3, 4, 5, 6));
    person.Key(VK_DOWN);
    EXPECT_THAT(Selected(), ElementsAre(7));
    box->SetItemIndex(0);
    Click(1, ssCtrl);
    Click(4, ssCtrl);
    EXPECT_THAT(Selected(), ElementsAre(0, 1, 4));
    person.holding = ssCtrl;
    // With Ctrl the drag turns over each row it passes: 1 and 0 were selected and go, 4 stays.
    person.Drag({box, Row(1)}, {box, Row(0)});
    person.holding = {};
    EXPECT_THAT(Selected(), ElementsAre(4));
    // Otherwise the press on row 1, so soon after the last one there, could count as a double
    // click.
    Clock::Main().Advance(kDoubleClickTime + 1);
    person.Drag({box, Row(1)}, {box, Row(3)});
    EXPECT_THAT(Selected(), ElementsAre(1, 2, 3));
    Click(5, ssShift);
    EXPECT_THAT(Selected(), ElementsAre(3, 4, 5)) << "a range goes on where the drag ended";
    // Seven rows end at 2 + 7 * 13 = 93; this press, at 96, hits the strip below them and no item.
    person.Click({box, {50, 2 + 7 * 13 + 3}});
    EXPECT_THAT(Selected(), IsEmpty());
}

TEST_F(CheckListBoxTest, ARangeEndsWhenShiftIsReleased)
{
    box->MultiSelect = true;
    box->ExtendedSelect = true;
    Click(1);
    person.Key(VK_DOWN, ssShift);
    person.Key(VK_SHIFT);
    // Releasing Shift has ended the range 1 to 2, so this one starts at the current item 2.
    person.Key(VK_DOWN, ssShift);
    EXPECT_THAT(Selected(), ElementsAre(2, 3));
    Click(5, ssShift);
    EXPECT_THAT(Selected(), ElementsAre(1, 2, 3, 4, 5)) << "from the last press without Shift";
    Click(0);
    Click(3, ssCtrl);
    Click(5, {ssCtrl, ssShift});
    EXPECT_THAT(Selected(), ElementsAre(0, 3, 4, 5));
    Click(4, {ssCtrl, ssShift});
    EXPECT_THAT(Selected(), ElementsAre(0, 3, 4, 5)) << "both together only add";
}

TEST_F(CheckListBoxTest, ADragBelowScrolls)
{
    person.MoveTo({box, Row(5)});
    person.Press();
    person.MoveTo({box, {50, 103}});
    EXPECT_EQ(box->ItemIndex(), 6);
    // The pointer is 3 below the box. The list goes on by one item after 62 ms, and stops at the
    // last.
    Clock::Main().Advance(61);
    EXPECT_EQ(box->ItemIndex(), 6);
    Clock::Main().Advance(1);
    EXPECT_EQ(box->ItemIndex(), 7);
    Clock::Main().Advance(1000);
    person.Release();
    EXPECT_THAT(Selected(), ElementsAre(9));
}

TEST_F(CheckListBoxTest, TicksHaveTheirOwnPlace)
{
    int ticked = -1;
    box->OnChange = [&](TComponent*, int index) { ticked = index; };
    person.Click({box, {8, Row(2).y}});
    EXPECT_EQ(ticked, 2);
    // The items begin ticked, so the first press takes the tick away; it selects the row too.
    EXPECT_FALSE(box->Items.Checked(2));
    EXPECT_THAT(Selected(), ElementsAre(2));
}

TEST_F(CheckListBoxTest, ATickByKeyIsSeen)
{
    Click(1);
    person.TurnWheel(box, -3);
    person.Key(VK_SPACE);
    // Space has brought item 1 back into view, so the top row holds it; without that scroll it
    // would be another item.
    Click(0);
    EXPECT_EQ(box->ItemIndex(), 1);
}

TEST_F(CheckListBoxTest, ColumnsScrollSideways)
{
    box->Columns = 2;
    box->SetHeight(4 + 3 * 13 + kScrollBarSize);
    box->SetItemIndex(0);
    Click(1);
    person.Key(VK_RIGHT);
    EXPECT_EQ(box->ItemIndex(), 4);
    person.Key(VK_END);
    EXPECT_EQ(box->ItemIndex(), 9);
    Application().ProcessMessages();
    // With three rows a column, 9 stands alone in the fourth. Two columns are in view, so the left
    // one now holds 6 to 8, and its third row is 8.
    person.Click({box, {100, Row(0).y}});
    EXPECT_EQ(box->ItemIndex(), 9);
    person.Click({box, {10, Row(2).y}});
    EXPECT_EQ(box->ItemIndex(), 8);
}

TEST_F(CheckListBoxTest, RowsHaveRoomForTheirTexts)
{
    box->SetHeight(400);
    int rows = 0, room = 0;
    box->OnDrawItem = [&](TCanvas& canvas, int, const TRect& rect, bool) {
        rows++;
        room = rect.Height() - canvas.TextHeight("");
    };
    auto const draw = [&] {
        rows = 0;
        form.Compose();
    };
    draw();
    EXPECT_EQ(rows, 10);
    for (auto* font : {&box->Font, &box->HotFont}) {
        TFont large;
        large.height = -40;
        *font = large;
        draw();
        EXPECT_LT(rows, 10);
        EXPECT_GE(room, -1);
        *font = TFont();
    }
    box->ItemHeight = 100;
    draw();
    // Of the 400, 396 lie inside the edges, which is room for three whole rows of 100; the rest of
    // a fourth is not drawn.
    EXPECT_EQ(rows, 3);
}

TEST_F(CheckListBoxTest, AnotherLayoutKeepsTheCurrentTextInView)
{
    box->SetItemIndex(5);
    bool seen = false;
    box->OnDrawItem = [&](TCanvas&, int index, const TRect&, bool) { seen |= index == 5; };
    for (auto* property : {&box->ItemHeight, &box->Columns}) {
        *property = 40;
        seen = false;
        form.Compose();
        EXPECT_TRUE(seen);
    }
}

TEST_F(CheckListBoxTest, TheCurrentTextStaysTheSelectedOne)
{
    box->Items.Assign({"pear", "apple", "fig"});
    Click(0);
    box->SetSorted(true);
    // Sorting gives apple, fig, pear: the selection goes along with pear from 0 to 2, and banana
    // moves it to 3.
    EXPECT_THAT(Selected(), ElementsAre(2));
    EXPECT_EQ(box->ItemIndex(), 2);
    box->Items.Add("banana");
    EXPECT_THAT(Selected(), ElementsAre(3));
    EXPECT_EQ(box->ItemIndex(), 3);

    box->SetSorted(false);
    struct {
        const char* name;
        std::function<void()> change;
        int current;
    } const steps[] = {
        {"above", [&] { box->Items.Insert(1, "lemon"); }, 4},
        {"in its place", [&] { box->Items.Insert(4, "melon"); }, 5},
        {"below", [&] { box->Items.Insert(6, "zest"); }, 5},
        {"another text above", [&] { box->Items.Put(0, "orange"); }, 5},
        {"one less above", [&] { box->Items.Delete(0); }, 4},
        {"one less below", [&] { box->Items.Delete(5); }, 4},
    };
    for (auto const& step : steps) {
        step.change();
        EXPECT_EQ(box->ItemIndex(), step.current) << step.name;
        EXPECT_THAT(Selected(), ElementsAre(step.current)) << step.name;
    }
    // With the current item itself gone, the first one takes its place.
    box->Items.Delete(4);
    EXPECT_EQ(box->ItemIndex(), 0);
}

TEST_F(CheckListBoxTest, RangesBeginAfreshInAnotherList)
{
    box->MultiSelect = true;
    box->ExtendedSelect = true;
    Click(5);
    box->Items.Assign({"a", "b", "c"});
    // The press on 5 belongs to the old items; the range starts at 0 instead.
    Click(1, ssShift);
    EXPECT_THAT(Selected(), ElementsAre(0, 1));
}

TEST_F(CheckListBoxTest, HandlersMayDeleteAnything)
{
    box->MultiSelect = true;
    box->ExtendedSelect = true;
    Click(1);
    Click(5, ssShift);
    // Click(3) has several items to deselect, so the list is emptied while the box is still going
    // through them.
    box->OnSelect = [this](TComponent*, int, bool) { box->Items.Clear(); };
    Click(3);
    EXPECT_EQ(box->Items.Count(), 0);
    box->Items.Add("again");
    // The box is destroyed inside its own key handling, which must not touch it afterwards;
    // neither may the test, whose pointer then dangles.
    box->OnChange = [this](TComponent*, int) { delete box; };
    person.Key(VK_SPACE);
}

}
}
