/*
 * Drives a combo box as a user would, with pointer, keys, wheel and typing, and checks index, text
 * and events. The fixture fills six items, of which the second is a line that cannot be chosen and
 * "8x" stands twice. Handlers count choices in clicks and closings in closed. Rows are found by
 * their screen position, so a click on one lands only while the list is open.
 */
#include "../controls/skinned_desk.h"
#include "disctorch/kvz/fields/kvzcombobox.h"

namespace disctorch {
namespace {

class ComboBoxes : public SkinnedDesk {
protected:
    ComboBoxes()
    {
        box->Items = {"Maximum", "-", "16x", "8x", "ABCD", "8x"};
        box->OnClick = [this](TComponent*) { clicks++; };
        box->OnCloseUp = [this](TComponent*) { closed++; };
    }
    // The middle of a row of the open list.
    TPoint Row(int row) const { return box->ClientToScreen({20, box->Height() + 1 + row * 15 + 7}); }
    TForm* List() const { return Screen().Forms().back(); }

    TKVZComboBox* const box = Add<TKVZComboBox>(&form, {0, 0, 100, 24});
    TPoint const arrow{90, 12};
    int clicks = 0;
    int closed = 0;
};

TEST_F(ComboBoxes, AnItemIsChosenWithThePointer)
{
    person.Click({box, arrow});
    ASSERT_TRUE(box->DroppedDown());
    // Six rows of 15 and an edge of one pixel above and below make 92, from 124, right under the
    // box, to 216.
    EXPECT_EQ(List()->Bounds(), (TRect{100, 124, 200, 124 + 6 * 15 + 2}));
    person.Click(Row(1)); // the line
    EXPECT_TRUE(box->DroppedDown());
    person.Click(Row(2));
    EXPECT_FALSE(box->DroppedDown());
    EXPECT_EQ(box->ItemIndex(), 2);
    EXPECT_EQ(box->Text(), "16x");
    EXPECT_EQ(clicks, 1);

    for (TPoint outside : {TPoint{300, 300}, box->ClientToScreen(arrow)}) {
        person.Click({box, arrow});
        ASSERT_TRUE(box->DroppedDown());
        EXPECT_EQ(PixelOf(box, {85, 18}), ColorToRGB(box->ActBtnFaceColor));
        person.Click(outside);
        EXPECT_FALSE(box->DroppedDown());
    }
    // Both dismissals are told by OnCloseUp but not by OnClick: three closings, one choice.
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(closed, 3);
}

TEST_F(ComboBoxes, AnItemIsChosenWithKeys)
{
    box->Style = sDrobDownList;
    box->SetFocus();
    // With nothing chosen Down begins at 0, then jumps over the line to 2. The last Down is
    // already at the end, so five keys make four changes.
    for (auto [key, index] : {std::pair(VK_DOWN, 0), {VK_DOWN, 2}, {VK_UP, 0}, {VK_END, 5}, {VK_DOWN, 5}}) {
        person.Key(key);
        EXPECT_EQ(box->ItemIndex(), index);
    }
    EXPECT_EQ(clicks, 4);
    person.Type("z");
    EXPECT_EQ(box->Text(), "8x");

    person.Key(VK_DOWN, ssAlt);
    ASSERT_TRUE(box->DroppedDown());
    // In the open list Home only moves the mark; Escape drops it and 5 stays chosen.
    person.Key(VK_HOME);
    person.Key(VK_ESCAPE);
    EXPECT_EQ(box->ItemIndex(), 5);
    person.MoveTo(Row(2));
    person.Key(VK_DOWN, ssAlt);
    person.Key(VK_HOME);
    // The pointer has not moved, so it must not take the mark back from Home; otherwise Return
    // would choose 2.
    person.MoveTo(Row(2)); // it rests there
    person.Key(VK_RETURN);
    EXPECT_EQ(box->ItemIndex(), 0);
    EXPECT_FALSE(box->DroppedDown());
    EXPECT_TRUE(box->Focused());
    person.TurnWheel(box, -1);
    EXPECT_EQ(box->ItemIndex(), 2);
}

TEST_F(ComboBoxes, AKeyIsToldWhenItHasChosenItsItem)
{
    box->Style = sDrobDownList;
    box->SetFocus();
    std::vector<int> seen;
    box->OnKeyDown = [&](auto...) { seen.push_back(box->ItemIndex()); };
    person.Key(VK_DOWN);
    person.Key(VK_DOWN);
    person.Key(VK_F1);
    EXPECT_EQ(seen, (std::vector{0, 2, 2}));
}

TEST_F(ComboBoxes, AreAsHighAsTheirFontNeeds)
{
    box->SetHeight(5);
    EXPECT_EQ(box->Height(), 18);
    box->BorderStyle = sFlatRect;
    box->SetHeight(5);
    EXPECT_EQ(box->Height(), 16);
    // A change of the border corrects the height by itself, without another SetHeight.
    box->BorderStyle = sRect3D;
    EXPECT_EQ(box->Height(), 18);
}

TEST_F(ComboBoxes, WithoutTypingTheTextIsTheItems)
{
    box->Style = sDrobDownList;
    box->SetItemIndex(2);
    box->SetText("2x");
    EXPECT_EQ(box->Text(), "16x");
}

TEST_F(ComboBoxes, TheItemsMayComeAndGoAsTheListOpens)
{
    // OnDropDown comes before the rows are laid out, so the list shows the new items, and with
    // none left it does not open.
    box->OnDropDown = [this](TComponent*) { box->Items = {"1x", "2x"}; };
    person.Click({box, arrow});
    person.Click(Row(1));
    EXPECT_EQ(box->Text(), "2x");
    box->OnDropDown = [this](TComponent*) { box->Items.Clear(); };
    person.Click({box, arrow});
    EXPECT_FALSE(box->DroppedDown());
}

TEST_F(ComboBoxes, TheListClosesWhenThereIsNothingMoreToChoose)
{
    person.Click({box, arrow});
    box->SetEnabled(false);
    EXPECT_FALSE(box->DroppedDown());
    box->SetEnabled(true);
    person.Click({box, arrow});
    box->Items.Clear();
    EXPECT_FALSE(box->DroppedDown());
    EXPECT_EQ(closed, 2);
}

TEST_F(ComboBoxes, TypingIsCompleted)
{
    box->SetFocus();
    person.Type("ab");
    EXPECT_EQ(box->Text(), "ab"); // capitals matter
    box->SelectAll();
    person.Type("AB");
    EXPECT_EQ(box->Text(), "ABCD");
    EXPECT_EQ(box->SelText(), "CD");
    // Backspace takes away the completed rest only and must not bring it up again.
    person.Key(VK_BACK);
    EXPECT_EQ(box->Text(), "AB");
    box->AutoFill = true;
    box->SelectAll();
    person.Type("ab");
    EXPECT_EQ(box->Text(), "ABCD");
    EXPECT_EQ(box->ItemIndex(), 4);
}

TEST_F(ComboBoxes, LeavingKeepsTheChosenOneOfTwoEqualItems)
{
    box->SetItemIndex(5);
    box->SetFocus();
    form.SetActiveControl(nullptr);
    // Looking the text up again would find the first "8x" at 3.
    EXPECT_EQ(box->ItemIndex(), 5);
    box->SetFocus();
    person.Type("2x");
    form.SetActiveControl(nullptr);
    EXPECT_EQ(box->ItemIndex(), -1);
    EXPECT_EQ(box->Text(), "2x");
}

TEST_F(ComboBoxes, LongListsAreScrolledAndFindRoomAbove)
{
    for (int i = 0; i < 20; i++)
        box->Items.Add(std::to_string(i));
    form.SetBounds(100, 900, 400, 50);
    box->SetItemIndex(25);
    person.Click({box, arrow});
    // Eight of the 26 rows are shown, 8 * 15 + 2 = 122, above the box because there is no room
    // below it.
    EXPECT_EQ(List()->Bounds(), (TRect{100, 900 - 122, 200, 900}));
    person.Click(TPoint{150, 900 - 8}); // the last row
    EXPECT_EQ(box->ItemIndex(), 25);
    person.Click({box, arrow});
    TPoint const last_row{150, 900 - 8};
    person.MoveTo(last_row);
    // Two notches go up six rows, so item 19 comes to lie where 25 was.
    person.TurnWheel(last_row, 2);
    person.Click(last_row);
    EXPECT_EQ(box->ItemIndex(), 19);
}

}
}
