/*
 * Checks the skinned list view and the combo box. The list is tested for its selection, scrolling
 * and rows made on demand, the combo box for the ways its list opens, closes and changes the
 * choice. Counters and logs filled by event handlers show that an event comes once per change and
 * not more often.
 */
#include "../control/desk.h"

#include "platform/ui/pack/controls/skin_combo_box.h"

namespace ui {
namespace {

using testing::ElementsAre;

struct CountingList : TspSkinCustomListView {
    using TspSkinCustomListView::TspSkinCustomListView;
    // Notes the caption of each item as it goes, so a test can check that every one is reported
    // once and in which order.
    void Delete(TListItem* item) override { gone.push_back(item->Caption); }
    void OwnerDataFetch(TListItem* item) override
    {
        if (OwnerData)
            item->Caption = "row " + std::to_string(item->Index());
    }
    std::vector<std::string> gone;
};

class Lists : public Desk {
protected:
    Lists()
    {
        list->ViewStyle = vsReport;
        list->OnSelect = [this](TComponent*) { selections++; };
    }
    void Fill(std::initializer_list<const char*> captions)
    {
        for (const char* caption : captions)
            list->Items.Add()->Caption = caption;
    }
    std::string Selected() { return list->Selected() ? *list->Selected()->Caption : ""; }

    CountingList* const list = Add<CountingList>(&form, {0, 0, 200, 100});
    int selections = 0;
};

TEST_F(Lists, KeepTheirSelectionWhileItemsComeAndGo)
{
    Fill({"a", "b", "c", "d"});
    list->Items[2]->SetSelected(true);
    // The selection belongs to the item, not to its index: "c" goes from 2 to 1 here, and back to
    // 2 when "new" is put in front.
    list->Items.Delete(0);
    EXPECT_EQ(Selected(), "c");
    EXPECT_EQ(list->Selected()->Index(), 1);
    list->Items.Insert(0)->Caption = "new";
    EXPECT_EQ(Selected(), "c");
    list->Items.Delete(2);
    EXPECT_EQ(Selected(), "");
    list->Items.Clear();
    EXPECT_THAT(list->gone, ElementsAre("a", "c", "new", "b", "d"));
}

TEST_F(Lists, AreUsedWithPointerAndKeys)
{
    Fill({"a", "b", "c", "d", "e", "f", "g", "h", "i", "j"});
    auto const on = [&](int index) { return Person::Spot(list, list->Items[index]->DisplayRect(drLabel).Centre()); };
    person.Click(on(1));
    EXPECT_EQ(Selected(), "b");
    person.Key(VK_DOWN);
    EXPECT_EQ(Selected(), "c");
    person.Key(VK_END);
    EXPECT_EQ(Selected(), "j");
    // One for each of "b", "c" and "j"; End jumps without selecting the rows between.
    EXPECT_EQ(selections, 3);
    // The last row was scrolled to, the first is above.
    EXPECT_TRUE(list->ClientRect().Has(list->Items[9]->DisplayRect(drBounds).Centre()));
    EXPECT_LT(list->Items[0]->DisplayRect(drBounds).bottom, 0);
    person.TurnWheel(list, 10);
    EXPECT_EQ(list->GetItemAt(20, 5), list->Items[0]);
}

TEST_F(Lists, WithOwnerDataMakeOnlyWhatIsSeen)
{
    list->OwnerData = true;
    // A million rows exist only as a number. Captions are made in OwnerDataFetch when a row is
    // needed.
    list->Items.SetCount(1'000'000);
    int drawn = 0;
    std::string last;
    list->OnCustomDrawItem = [&](TComponent*, TListItem* item, TItemStates, bool& default_draw) {
        default_draw = false;
        last = item->Caption;
        drawn++;
    };
    form.Compose();
    // The list is 100 pixels high, so only a handful of rows may be drawn, however many there are.
    EXPECT_THAT(drawn, testing::AllOf(testing::Gt(3), testing::Lt(20)));
    // Gives the list the focus, without which End would not reach it.
    person.Click(list);
    person.Key(VK_END);
    form.Compose();
    EXPECT_EQ(last, "row 999999");
}

class ComboBoxes : public Desk {
protected:
    ComboBoxes()
    {
        for (const char* text : {"Maximum", "16x", "8x", "4x"})
            box->Items.Add(text);
        box->OnChange = [this](TComponent*) { changes++; };
    }
    // The opened list is a form of its own, the newest on the screen. This holds only while the
    // list is down.
    TForm& Window() { return *Screen().Forms().back(); }
    // Rows are 20 high and 10 leads to the middle of the first: row 2 lies 10 + 2 * 20 = 50 below
    // the top of the list.
    Person::Spot Row(int index) { return TPoint{110 + 20, Window().Top() + 10 + index * 20}; }

    TspSkinComboBox* const box = Add<TspSkinComboBox>(&form, {10, 10, 110, 33});
    int changes = 0;
};

TEST_F(ComboBoxes, DropDownAndClose)
{
    person.Click(box);
    ASSERT_TRUE(box->DroppedDown());
    person.Click(Row(2));
    EXPECT_FALSE(box->DroppedDown());
    EXPECT_EQ(*box->ItemIndex, 2);

    // Drawn from the box to the row in one go.
    person.Drag(box, Row(1));
    EXPECT_FALSE(box->DroppedDown());
    EXPECT_EQ(*box->ItemIndex, 1);
    EXPECT_EQ(changes, 2);

    // Three ways to close the list without choosing: a click elsewhere, Escape, and the form
    // losing its activation. The pointer rests on row 3 each time, and that row must not be taken.
    std::function<void()> const ends[] = {
        [&] { person.Click(TPoint{400, 350}); },
        [&] { person.Key(VK_ESCAPE); },
        [&] { form.Input().Activated(false); },
    };
    for (auto& end : ends) {
        person.Click(box);
        ASSERT_TRUE(box->DroppedDown());
        person.MoveTo(Row(3));
        end();
        EXPECT_FALSE(box->DroppedDown());
        EXPECT_EQ(*box->ItemIndex, 1);
    }
}

TEST_F(ComboBoxes, TellWhenTheListOpensAndCloses)
{
    std::string log;
    // The item is added before the list is shown, so the new fifth row, index 4, can be clicked at
    // once.
    box->OnDropDown = [&](TComponent*) { box->Items.Add("2x"), log += "open "; };
    box->OnCloseUp = [&](TComponent*) { log += "closed "; };
    person.Click(box);
    person.Click(Row(4));
    EXPECT_EQ(box->Items[box->ItemIndex], "2x");
    person.Click(box);
    person.Key(VK_ESCAPE);
    // The list is closed already, so this must not report a second closing.
    box->SetDroppedDown(false);
    EXPECT_EQ(log, "open closed open closed ");
}

TEST_F(ComboBoxes, AreUsedWithKeys)
{
    box->SetFocus();
    person.Key(VK_DOWN);
    EXPECT_EQ(*box->ItemIndex, 0);
    person.Type("8");
    EXPECT_EQ(*box->ItemIndex, 2);
    person.Key(VK_DOWN, ssAlt);
    // In the open list, Down moves only the mark. The choice stays at 2 until Return takes it.
    person.Key(VK_DOWN);
    EXPECT_EQ(*box->ItemIndex, 2);
    person.Key(VK_RETURN);
    EXPECT_EQ(*box->ItemIndex, 3);
    EXPECT_FALSE(box->DroppedDown());
}

TEST_F(ComboBoxes, LeaveTheFocusWhereTheyAreNoTabStop)
{
    TWinControl* const field = Add(&form, {10, 50, 110, 73});
    field->SetFocus();
    // A box that is no tab stop still works with the pointer, but the focus stays with the field.
    box->TabStop = false;
    person.Click(box);
    person.Click(Row(2));
    EXPECT_EQ(*box->ItemIndex, 2);
    EXPECT_TRUE(field->Focused());
}

TEST_F(ComboBoxes, TellOfEachChangeAlsoFromCode)
{
    int clicks = 0;
    box->OnClick = [&](TComponent*) { clicks++; };
    box->ItemIndex = 1;
    // Setting the same index again is no change and tells nobody.
    box->ItemIndex = 1;
    EXPECT_EQ(std::pair(changes, clicks), std::pair(1, 1));
    box->Items.Clear();
    // Clearing the items drops the choice as well, but without an event.
    EXPECT_EQ(*box->ItemIndex, -1);
    EXPECT_EQ(std::pair(changes, clicks), std::pair(1, 1));
}

}
}
