/*
 * Plays a person at a list view: mouse, keys and timers act on one small list, and the tests then
 * read selection, focus, captions, widths or pixels. The input goes through person and time
 * through Clock::Main(), so delays such as the wait before a rename pass at once and to the
 * millisecond. Most places are taken from GetItemRect at the moment of use, while header places
 * are fixed numbers that rest on the fixture's bounds and column widths. Later tests hand the rows
 * over to an owner through OnData, and one lets handlers delete the list in the middle of its own
 * work.
 */
#include "../../../platform/ui/control/desk.h"
#include "disctorch/kvz/lists/kvzlistview.h"
#include "platform/ui/widgets/edit.h"

#include <functional>

namespace disctorch {
namespace {

using namespace ui;
using testing::ElementsAre;
using testing::IsEmpty;

// A table of 20 items with three columns of 100 pixels; its rows begin below a header.
class ListViewTest : public Desk {
protected:
    // Items run from "item a" at 0 to "item t" at 19, so index 2 is "item c". The columns end at 2
    // + 300 = 302 pixels, which leaves room behind the last one in a list 340 wide. Messages are
    // handled at the end so that a test starts from a settled list.
    ListViewTest()
    {
        list->MultiSelect = true;
        for (const char* caption : {"Name", "Size", "Kind"}) {
            list->Columns.Add()->SetCaption(caption);
            list->Columns[list->Columns.Count() - 1]->SetWidth(100);
        }
        for (char letter = 'a'; letter < 'a' + 20; letter++) {
            list->Items.Add()->SetCaption(std::string("item ") + letter);
            list->Items[list->Items.Count() - 1]->SubItems = {"1 KB", "text"};
        }
        Application().ProcessMessages();
    }

    // Twenty pixels in lies on the caption and right of a check box; 7 is the middle of a row 15
    // pixels high. The rectangle is asked for anew at each call, so the point follows scrolling
    // and sorting.
    TPoint Row(int index) { return list->GetItemRect(index).TopLeft() + TPoint{20, 7}; }
    void Click(int row, TShiftState holding = {})
    {
        // The modifiers stay with the person until they are reset, and would otherwise colour the
        // next input of the test.
        person.holding = holding;
        person.Click({list, Row(row)});
        person.holding = {};
    }
    std::vector<int> Selected()
    {
        // Existing gives null for a row that has not been made yet. Looking at the selection
        // therefore does not ask an owner for data, which would upset tests that count or time
        // those calls.
        std::vector<int> selected;
        for (int i = 0; i < list->Items.Count(); i++)
            if (const TKVZListItem* item = list->Items.Existing(i); item && item->Selected())
                selected.push_back(i);
        return selected;
    }

    TKVZListView* const list = Add<TKVZListView>(&form, {0, 0, 340, 200});
};

TEST_F(ListViewTest, ClicksSelectAsTheModifiersSay)
{
    // Each step starts from the selection that the one before it left. With 2, 4, 5 and 7 selected
    // and 3 clicked last, Ctrl+Shift on 5 adds 3 to 5 and keeps 2 and 7.
    struct {
        int row;
        TShiftState holding;
        std::vector<int> selected;
    } const steps[] = {
        {3, {}, {3}},
        {5, {ssShift}, {3, 4, 5}},
        {2, {ssShift}, {2, 3, 4, 5}},
        {7, {ssCtrl}, {2, 3, 4, 5, 7}},
        {3, {ssCtrl}, {2, 4, 5, 7}},
        {5, {ssCtrl, ssShift}, {2, 3, 4, 5, 7}},
        {5, {}, {5}},
    };
    for (auto& step : steps) {
        Click(step.row, step.holding);
        EXPECT_EQ(Selected(), step.selected) << step.row;
        EXPECT_EQ(list->ItemIndex(), step.row);
        // A lone Shift must change neither selection nor focus, since the next step builds on
        // both.
        person.Key(VK_SHIFT);
    }
    list->MultiSelect = false;
    Click(1, {ssShift});
    EXPECT_THAT(Selected(), ElementsAre(1));
    // With a single selection, a click in the third column away from the captions does not take
    // the selection away.
    person.Click({list, {250, 195}});
    EXPECT_THAT(Selected(), ElementsAre(1));
}

TEST_F(ListViewTest, KeysFollowTheView)
{
    auto* const thumbs = new TImageList(&form, 60, 40);
    list->SetThumbImages(thumbs);
    // From item 6; two thumbnails lie in a row and 12 small items in a column.
    struct {
        // The index is where the focus lands from 6. In vsReport a page is 11 rows, 6 to 17; in
        // vsList Right crosses a column of 12, 6 to 18; in vsSmallIcon Down goes from 6 to 9.
        TViewStyle view;
        TKey key;
        int index;
    } const cases[] = {{vsReport, VK_DOWN, 7}, {vsReport, VK_LEFT, 6}, {vsReport, VK_NEXT, 17}, {vsReport, VK_END, 19},
        {vsList, VK_UP, 5}, {vsList, VK_RIGHT, 18}, {vsList, VK_NEXT, 6}, {vsList, VK_HOME, 0},
        {vsSmallIcon, VK_DOWN, 9}, {vsSmallIcon, VK_LEFT, 5}, {vsSmallIcon, VK_PRIOR, 0}};
    list->SetFocus();
    for (auto c : cases) {
        list->ViewStyle = c.view;
        // Set again for each case, after the view, because the key before has moved the focus.
        list->SetItemIndex(6);
        person.Key(c.key);
        EXPECT_EQ(list->ItemIndex(), c.index) << c.view << " " << c.key;
        // Where the key leaves the focus on 6, nothing has to scroll, so visibility is asked for
        // the other cases alone.
        EXPECT_TRUE(c.index == 6 || list->IsItemVisible(c.index)) << c.view << " " << c.key;
    }
}

TEST_F(ListViewTest, CtrlMovesOnlyTheFocus)
{
    Click(2);
    person.Key(VK_DOWN, ssCtrl);
    EXPECT_THAT(Selected(), ElementsAre(2));
    // Space acts on the focused row 3: Ctrl adds it to the selection, and the same key ticks it,
    // although this test never turns CheckBoxes on.
    person.Key(VK_SPACE, ssCtrl);
    EXPECT_THAT(Selected(), ElementsAre(2, 3));
    EXPECT_TRUE(list->Items[3]->Checked());
}

TEST_F(ListViewTest, APressOnSeveralSelectedKeepsThemForADrag)
{
    Click(2);
    Click(4, ssShift);
    // Row 3 is one of three selected. The press cannot know yet whether a drag follows, so the
    // selection is kept until the release, which narrows it to 3.
    person.MoveTo({list, Row(3)});
    person.Press();
    EXPECT_THAT(Selected(), ElementsAre(2, 3, 4));
    person.Release();
    EXPECT_THAT(Selected(), ElementsAre(3));

    // Row 3 is selected and focused from above, so Shift on 4 gives 3 and 4. The drag that follows
    // must end once and leave both selected, unlike the plain release before.
    Click(4, ssShift);
    list->DragMode = dmAutomatic;
    int ended = 0;
    list->OnEndDrag = [&](auto...) { ended++; };
    person.Drag({list, Row(3)}, {list, Row(8)});
    EXPECT_EQ(ended, 1);
    EXPECT_THAT(Selected(), ElementsAre(3, 4));
}

TEST_F(ListViewTest, TheRubberBandSelectsWhatItTouches)
{
    // 150 pixels right of the caption lies in the second column, where a press begins a rubber
    // band and not a press on the item.
    TPoint const beside = Row(2) + TPoint{150, 0};
    person.Drag({list, beside}, {list, Row(4)});
    EXPECT_THAT(Selected(), ElementsAre(2, 3, 4));
    person.holding = ssCtrl;
    // Starting 15 pixels lower means starting at row 3. With Ctrl the band flips what it touches:
    // 2, 3, 4 selected and 3 to 6 touched leaves 2, 5 and 6.
    person.Drag({list, beside + TPoint{0, 15}}, {list, Row(6)});
    person.holding = {};
    EXPECT_THAT(Selected(), ElementsAre(2, 5, 6));
    // The place lies at the height of row 2 but beside its caption, so nothing is touched and the
    // old selection goes.
    person.Drag({list, beside}, {list, beside + TPoint{2, 2}});
    EXPECT_THAT(Selected(), IsEmpty());

    // Held 10 pixels below the list, it scrolls a row at once and then one every 62 ms.
    Clock::Main().Advance(kDoubleClickTime + 1);
    // The clock has just passed the double click time, so this press is not paired with the one
    // before.
    person.MoveTo({list, beside});
    person.Press();
    person.MoveTo({list, {30, list->Height() + 10}});
    // Read after the first scroll, which came with the move itself; what is measured from here is
    // the timer's own step.
    int const before = Row(0).y;
    Clock::Main().Advance(61);
    EXPECT_EQ(Row(0).y, before);
    Clock::Main().Advance(1);
    EXPECT_EQ(Row(0).y, before - 15);
    // 5000 ms are some 80 steps of 62 ms, far more than 20 rows need, so the list stands at its
    // end. The band then covers rows 2 to 19, which are 18.
    Clock::Main().Advance(5000);
    person.Release();
    EXPECT_EQ(Selected().size(), 18u);
}

TEST_F(ListViewTest, ColumnsAreDraggedAndFitted)
{
    // The first column ends 100 pixels behind a border of 2; a height of 8 lies within the header.
    TPoint const edge{2 + 100, 8};
    person.Drag({list, edge}, {list, edge + TPoint{30, 0}});
    EXPECT_EQ(list->Columns[0]->Width(), 130);
    // The edge is at 132 now. Half way to 12 is 72, which makes the width 70; the end itself would
    // make it 10.
    person.Drag({list, edge + TPoint{30, 0}}, {list, {12, 8}});
    EXPECT_EQ(list->Columns[0]->Width(), 70); // as it was half way; the end is too narrow
    list->Items[1]->SetCaption("wider than others");
    // A double click on the edge fits the column to its widest caption plus 8 pixels. The edge is
    // at 72 after the drag above.
    person.DoubleClick({list, {2 + 70, 8}});
    EXPECT_EQ(list->Columns[0]->Width(), 8 + TCanvas(list->Picture()).TextWidth("wider than others"));
    // A handler that sets the width to -1 refuses the change, so the second column keeps its 100
    // in spite of the 50 pixels dragged.
    list->OnColumnSizing = [](TComponent*, TKVZListColumn*, int& width) { width = -1; };
    int const right = 2 + list->Columns[0]->Width() + 100;
    person.Drag({list, {right, 8}}, {list, {right + 50, 8}});
    EXPECT_EQ(list->Columns[1]->Width(), 100);

    int clicked = -1;
    list->OnColumnClick = [&](TComponent*, TKVZListColumn* column) { clicked = column->Index(); };
    // 30 pixels right of the second column's edge lies inside the third, whose index is 2, and far
    // enough from the edge not to start sizing.
    person.Click({list, {right + 30, 8}});
    EXPECT_EQ(clicked, 2);
}

TEST_F(ListViewTest, SortingKeepsTheFocusOnItsItem)
{
    Click(3);
    list->Items[3]->SetCaption("zebra");
    std::vector<std::string> left;
    // The flag is not looked at, so a call for any other item, or a second one for this item,
    // would show in the list.
    list->OnSelectItem = [&](TComponent*, TKVZListItem* item, bool) { left.push_back(item->Caption()); };
    // Setting the type sorts at once. "zebra" goes from 3 to 19, behind every "item ...", and
    // takes focus and selection along.
    list->SortType = sText;
    EXPECT_THAT(left, ElementsAre("zebra"));
    EXPECT_EQ(list->ItemIndex(), 19);
    EXPECT_THAT(Selected(), ElementsAre(19));
    list->Items[19]->SetCaption("aardvark");
    // After a new caption the test lets 10 ms pass before it expects the new order.
    Clock::Main().Advance(10);
    EXPECT_EQ(list->ItemIndex(), 0);
    // Deleting the focused item hands the focus to the one that takes its place, here "item a"
    // behind "aardvark".
    list->Items[0]->Delete();
    EXPECT_EQ(list->GetFocusItem()->Caption(), "item a");
}

TEST_F(ListViewTest, OnlyWhatWasPressedIsClicked)
{
    list->CheckBoxes = true;
    std::vector<int> clicked;
    list->OnItemClick = [&](TComponent*, int index) { clicked.push_back(index); };
    // 8 pixels in is on the check box, while Row, at 20, is on the caption.
    person.Click({list, list->GetItemRect(2).TopLeft() + TPoint{8, 7}});
    EXPECT_TRUE(list->Items[2]->Checked());
    // Pressed on the header and released on a row: that is no click on the row.
    person.Drag({list, {40, 8}}, {list, Row(2)});
    EXPECT_THAT(clicked, ElementsAre(2)) << "by its check box, not from the header";
    // The double click and the middle button together add a single 3.
    person.DoubleClick({list, Row(3)});
    person.Click({list, Row(3)}, mbMiddle);
    EXPECT_THAT(clicked, ElementsAre(2, 3));
}

TEST_F(ListViewTest, AHiddenCheckBoxIsNotTicked)
{
    list->CheckBoxes = true;
    // The column ends 5 pixels in, so the check box is cut off. A click 12 pixels in must not
    // reach it, with or without RowSelect.
    list->Columns[0]->SetWidth(5);
    for (bool rows : {false, true}) {
        list->RowSelect = rows;
        person.Click({list, list->GetItemRect(2).TopLeft() + TPoint{12, 7}});
        EXPECT_FALSE(list->Items[2]->Checked());
    }
}

TEST_F(ListViewTest, AKeyOrLeavingTheListStopsAnEditBeforeItBegins)
{
    auto* const other = Add<TWinControl>(&form, {0, 250, 50, 20});
    // The first click selects and the second starts the wait for the editor, which is 500 ms. The
    // 1000 ms below would be enough if the key did not stop it.
    Click(2);
    Click(2);
    person.Type("x");
    Clock::Main().Advance(1000);
    EXPECT_FALSE(list->IsEditing());
    // Row 2 is still selected, so one click is enough to start the wait again. This time the loss
    // of focus ends it, and the list must not pull the focus back.
    Click(2);
    other->SetFocus();
    Clock::Main().Advance(1000);
    EXPECT_FALSE(list->IsEditing());
    EXPECT_TRUE(other->Focused());
}

TEST_F(ListViewTest, ASecondClickEditsTheCaption)
{
    std::vector<std::string> log;
    // The text is a reference: the log takes it as typed, and the "!" added afterwards ends up in
    // the caption.
    list->OnEdited = [&](TComponent*, TKVZListItem*, std::string& text) {
        log.push_back("edited " + text), text += "!";
    };
    list->OnEditEnd = [&](TComponent*, TKVZListItem*, const std::string& text) { log.push_back("end " + text); };
    Click(2);
    Click(2);
    Clock::Main().Advance(499);
    EXPECT_FALSE(list->IsEditing());
    Clock::Main().Advance(1);
    ASSERT_TRUE(list->IsEditing());
    person.Type("new");
    person.Key(VK_RETURN);
    EXPECT_EQ(list->Items[2]->Caption(), "new!");
    EXPECT_TRUE(list->Focused());

    person.Key(VK_F1 + 1);
    person.Type("lost");
    person.Key(VK_ESCAPE);
    // Typing replaces the text of the editor. "x" is refused and leaves "1 KB" as it was, so "y"
    // then replaces the whole and not just a part.
    list->OnEditing = [](TComponent*, TKVZListItem*, const std::string& text, bool& allow) { allow = text != "x"; };
    // Column 1 is the first sub item, hence SubItems[0] below.
    list->SetColumnEdit(1);
    person.Key(VK_F1 + 1);
    person.Type("x");
    person.Type("y");
    // A click on another row ends the edit and keeps what was typed, as Return does.
    Click(5);
    EXPECT_FALSE(list->IsEditing());
    EXPECT_EQ(list->Items[2]->SubItems[0], "y!");
    // OnEditEnd gets the text from before the edit: "item c", then "new!", then "1 KB". The edit
    // left with Escape has an end but no "edited".
    EXPECT_THAT(log, ElementsAre("edited new", "end item c", "end new!", "edited y", "end 1 KB"));

    // The item being renamed is removed together with its editor open; the editor has to close
    // with it.
    list->Items[5]->EditCaption();
    person.Type("gone");
    list->Items.Clear();
    EXPECT_FALSE(list->IsEditing());
}

TEST_F(ListViewTest, TheEditorStaysOnItsItem)
{
    list->Items[2]->EditCaption();
    // While a caption is edited, the editor is the form's active control, so its bounds can be
    // read there.
    auto const editor = [&] { return form.ActiveControl()->Bounds(); };
    TRect const before = editor();
    // A row inserted above pushes "item c" from 2 to 3, and the editor has to move down by the
    // height of one row.
    list->Items.Insert(0)->SetCaption("new");
    Application().ProcessMessages();
    EXPECT_EQ(editor(), before.Moved(0, list->GetItemRect(0).Height()));
    EXPECT_EQ(list->Items[3]->Caption(), "item c");
}

TEST_F(ListViewTest, ALargeCaptionIsHitAsFarAsItReaches)
{
    list->Font = TFont{"Tahoma", -30, {}};
    list->HeaderFont = TFont{"Tahoma", -8, {}};
    list->Columns[0]->SetWidth(300);
    Application().ProcessMessages();
    // One pixel is enough, as the canvas measures text and draws nothing. The width must come from
    // the list's large font, not from the header's small one.
    TBitmap picture(1, 1);
    TCanvas canvas(picture);
    canvas.Font = list->Font;
    int const width = canvas.TextWidth("item b");
    TRect const row = list->GetItemRect(1);
    EXPECT_EQ(list->GetItemIndexAt(row.left + width, row.Centre().y), 1);
}

TEST_F(ListViewTest, AProgramsLeastSizeCounts)
{
    // The program's own limit of 120 wins over the list's least width of 40, which counts again
    // once the constraints are emptied.
    list->Constraints = {.min_width = 120};
    Application().ProcessMessages();
    list->SetWidth(10);
    EXPECT_EQ(list->Width(), 120);
    list->Constraints = {};
    list->SetWidth(10);
    EXPECT_EQ(list->Width(), 40);
}

TEST_F(ListViewTest, TextsThatAreCutShowInFull)
{
    list->Items[1]->SetCaption("a caption that is much too long for its column");
    list->OnInfoTip = [](TComponent*, TKVZListItem*, std::string& text) { text += " indeed"; };
    // Moves the pointer to the row, lets the hint delay pass and reads the last form on the
    // screen; it gives an empty text if that is not a visible tip.
    auto const tip = [&](int row) {
        person.MoveTo({list, Row(row)});
        Clock::Main().Advance(Application().HintPause);
        TForm* const top = Screen().Forms().back();
        return top->Kind() == fkTip && top->Visible() ? *top->Caption : "";
    };
    EXPECT_EQ(tip(1), "a caption that is much too long for its column indeed");
    // "item c" fits its column, so no tip appears. Once Hint is set, such a row shows the Hint,
    // while a caption that is cut still goes first.
    EXPECT_EQ(tip(2), "");
    list->Hint = "Files";
    EXPECT_EQ(tip(3), "Files");
    EXPECT_EQ(tip(1), "a caption that is much too long for its column indeed");
}

TEST_F(ListViewTest, KeysThatItDoesNotUseReachTheForm)
{
    auto* const field = Add<TEdit>(&form, {0, 250, 100, 270});
    auto* const last = Add<TEdit>(&form, {0, 270, 100, 290});
    auto const press = [&](TKey key, TShiftState shift = {}) {
        // Tab takes the focus away, so each press has to start from the list again.
        list->SetFocus();
        person.Key(key, shift);
        return form.ActiveControl();
    };
    EXPECT_EQ(press(VK_TAB), field);
    // The list is the first control, so going back from it wraps round to the last one.
    EXPECT_EQ(press(VK_TAB, {ssShift}), last);

    std::vector<TKey> heard;
    form.OnShortCut = [&](TKey key, TShiftState, bool&) { heard.push_back(key); };
    press(VK_ESCAPE);
    press(VK_DOWN);
    // Down is used by the list and does not get as far as the form; Escape, with no edit to end,
    // does.
    EXPECT_THAT(heard, ElementsAre(VK_ESCAPE));
}

TEST_F(ListViewTest, ACursorThatIsSetUnderThePointerStays)
{
    TPoint const edge{2 + 100, 8};
    person.MoveTo({list, Row(1)});
    // Set while the pointer is over the list. The edge of the header borrows the same property for
    // its own cursor, and must give back this value and not an older one.
    list->Cursor = crHourGlass;
    person.MoveTo({list, edge});
    EXPECT_EQ(list->Cursor, crHSplit);
    person.MoveTo({list, Row(2)});
    EXPECT_EQ(list->Cursor, crHourGlass);
}

// Whoever deletes what, in whichever event: the sanitizers watch.
TEST(ListView, HandlersMayDeleteAnything)
{
    using Victim = std::function<void(TKVZListView*)>;
    // Each victim is paired with each event on a fresh list, which makes 4 times 20 runs.
    Victim const victims[] = {
        [](auto* list) { list->Items.Clear(); },
        [](auto* list) { list->Items.Delete(list->ItemIndex()); },
        [](auto* list) { list->Columns.Clear(); },
        [](auto* list) { delete list; },
    };
    for (const Victim& victim : victims)
        for (int event = 0; event < 20; event++) {
            // The fixture is built by hand, so it needs a TestBody to be complete, and the using
            // lines open its protected members to the lambdas.
            struct Fixture : ListViewTest {
                void TestBody() override { }
                using ListViewTest::Click;
                using ListViewTest::list;
                using ListViewTest::person;
            } test;
            // Becomes null when the list is deleted, which both the handler and the loop over the
            // uses rely on.
            Ref<TKVZListView> const list = test.list;
            bool done = false;
            // Takes whatever arguments an event has. The mark is set before the victim runs, so
            // events raised by the deletion itself do not strike again.
            auto const strike = [&](auto&&...) {
                if (list && !std::exchange(done, true))
                    victim(list);
            };
            // Without these two, OnItemCheck and OnDrawItem would have no occasion to be called.
            list->CheckBoxes = true;
            list->OwnerDraw = true;
            // The loop's bound of 20 is the number of entries here; a new event needs both
            // changed.
            std::function<void()> const events[] = {
                [&] { list->OnSelectItem = strike; },
                [&] { list->OnItemClick = strike; },
                [&] { list->OnItemCheck = strike; },
                [&] { list->OnColumnClick = strike; },
                [&] { list->OnColumnSizing = strike; },
                [&] { list->OnScroll = strike; },
                [&] { list->OnCompare = strike; },
                [&] { list->OnInfoTip = strike; },
                [&] { list->OnDrawItem = strike; },
                [&] { list->OnCustomDraw = strike; },
                [&] { list->OnCustomDrawItem = strike; },
                [&] { list->OnCustomDrawSubItem = strike; },
                [&] { list->OnMouseDown = strike; },
                [&] { list->OnMouseMove = strike; },
                [&] { list->OnMouseUp = strike; },
                [&] { list->OnKeyDown = strike; },
                [&] { list->OnEditStart = strike; },
                [&] { list->OnEditing = strike; },
                [&] { list->OnEdited = strike; },
                [&] { list->OnEditEnd = strike; },
            };
            events[event]();
            // Together the uses must raise each event at least once. The places are plain numbers,
            // since by then the items that Row asks for may be gone.
            std::function<void()> const uses[] = {
                [&] { test.person.Click({list, {40, 30}}); },
                [&] { test.person.Click({list, {8, 30}}); },
                [&] { test.person.Click({list, {40, 8}}); },
                [&] { test.person.Drag({list, {102, 8}}, {list, {140, 8}}); },
                [&] { test.person.Drag({list, {180, 40}}, {list, {30, 250}}); },
                [&] { test.person.Key(VK_END); },
                [&] { list->SortType = sData; },
                [&] { test.person.DoubleClick({list, {40, 60}}); },
                [&] {
                    // The captions fit their column, so a tip has to be forced for OnInfoTip to be
                    // called.
                    list->ForceInfoTip = true;
                    test.person.MoveTo({list, {40, 80}});
                    Clock::Main().Advance(Application().HintPause);
                },
                [&] { test.person.Key(VK_F1 + 1), test.person.Type("new"), test.person.Key(VK_RETURN); },
            };
            for (auto& use : uses)
                if (list)
                    use();
            // A handler that was never reached would have proved nothing.
            EXPECT_TRUE(done) << event;
        }
}

TEST_F(ListViewTest, VeryManyRowsCostOnlyWhatIsSeen)
{
    int made = 0;
    list->OnData = [&](TKVZListItems*, TKVZListItem* item, int index) {
        made++;
        item->SetCaption(std::to_string(index));
    };
    list->OwnerData = true;
    for (TViewStyle view : {vsReport, vsList, vsIcon}) {
        list->ViewStyle = view;
        list->Items.SetCount(100000);
        Application().ProcessMessages();
        // The first showing is not counted; what counts is a click, End and Page Up, which may ask
        // for fewer than 200 of 100000 rows.
        made = 0;
        Click(0);
        person.Key(VK_END);
        person.Key(VK_PRIOR);
        EXPECT_LT(made, 200) << view;
        EXPECT_GT(list->ItemIndex(), 99000) << view;
    }
}

TEST_F(ListViewTest, ANewCountLeavesThePersonWhereTheyAre)
{
    list->OnData = [](TKVZListItems*, TKVZListItem* item, int index) {
        item->SetCaption("row " + std::to_string(index));
    };
    list->OwnerData = true;
    list->Items.SetCount(10);
    std::string edited;
    list->OnEdited = [&](TComponent*, TKVZListItem* item, std::string& text) { edited = item->Caption() + text; };
    Click(3);
    person.Key(VK_F1 + 1);
    person.Type("x");
    // The count changes in the middle of a rename. Row 3 still exists, so the editor stays open
    // with its "x", and the "y" joins it.
    list->Items.SetCount(20);
    EXPECT_EQ(list->ItemIndex(), 3);
    person.Type("y");
    person.Key(VK_RETURN);
    EXPECT_EQ(edited, "row 3xy");
    // What is typed for a row that goes is not given to another one.
    person.Key(VK_F1 + 1);
    person.Type("z");
    // Row 3 goes while its editor is open. The focus falls to the last row left, 1, and the Return
    // below must not store the "z" there.
    list->Items.SetCount(2);
    EXPECT_EQ(list->ItemIndex(), 1);
    person.Key(VK_RETURN);
    EXPECT_EQ(edited, "row 3xy");
}

// An owner may tell the new count first and change its data afterwards.
TEST_F(ListViewTest, ANewCountAsksForTheFocusedRowOnlyWhenItIsNeeded)
{
    std::string data, seen;
    list->OnData = [&](TKVZListItems*, TKVZListItem* item, int) { item->SetCaption(data); };
    list->OnEditEnd = [&](TComponent*, TKVZListItem*, const std::string& before) { seen = before; };
    list->OwnerData = true;
    list->Items.SetCount(10);
    // Four ways to need row 3 again: by index, as the focused item, by a search, and by ending the
    // rename, which reports the caption through OnEditEnd.
    std::function<void()> const needs[] = {
        [&] { seen = list->Items[3]->Caption(); }, [&] { seen = list->GetFocusItem()->Caption(); },
        [&] { seen = list->GetNextItem(list->Items[0], sdAll, {isFocused})->Caption(); },
        [&] { list->SetItemIndex(0); }, // ends the rename
    };
    for (auto& need : needs) {
        data = "old";
        list->Items[3]->EditCaption();
        ASSERT_TRUE(list->IsEditing());
        list->Items.SetCount(20);
        // Changed after the count. A list that fetched row 3 already within SetCount would still
        // hold "old".
        data = "new";
        // Drops what OnEditEnd may have written so far, so that the text checked comes from the
        // need itself.
        seen.clear();
        EXPECT_EQ(list->ItemIndex(), 3);
        need();
        EXPECT_EQ(seen, "new") << &need - needs;
    }
}

TEST_F(ListViewTest, AnOwnerMayRememberWholeItems)
{
    auto* const memory = new TKVZListView(&form);
    for (int i = 0; i < 10; i++)
        memory->Items.Add()->SetCaption("row");
    // Copies the whole remembered item, not just its caption, so a row that is made again can
    // bring an old selection with it.
    list->OnData = [=](TKVZListItems*, TKVZListItem* item, int index) { item->Assign(*memory->Items[index]); };
    // Writes each change of selection back to the memory; otherwise row 3 would come back selected
    // beside row 5.
    list->OnSelectItem = [=](TComponent*, TKVZListItem* item, bool selected) {
        memory->Items[item->Index()]->SetSelected(selected);
    };
    list->MultiSelect = false;
    list->OwnerData = true;
    list->Items.SetCount(10);
    Click(3);
    list->Items.SetCount(7);
    EXPECT_TRUE(list->Items[3]->Focused());
    list->Items.SetCount(6);
    list->SetItemIndex(5);
    // Painting makes the visible rows again from the memory, and still one alone may be selected.
    form.Compose();
    EXPECT_THAT(Selected(), ElementsAre(5));
}

TEST_F(ListViewTest, NewThumbnailsLeaveThePersonWhereTheyAre)
{
    list->OnData = [](TKVZListItems*, TKVZListItem* item, int) { item->SetCaption("row"); };
    list->OwnerData = true;
    list->Items.SetCount(50);
    Click(3);
    person.Key(VK_SPACE);
    person.TurnWheel(list, -2);
    // Taken after scrolling two notches, so a jump back to the top would show.
    TPoint const before = Row(3);
    list->SetThumbImages(new TImageList(&form, 60, 40));
    EXPECT_EQ(Row(3), before);
    EXPECT_THAT(Selected(), ElementsAre(3));
    EXPECT_TRUE(list->Items[3]->Checked());
    list->ViewStyle = vsSmallIcon;
    // vsSmallIcon needs thumbnails; when they are taken away, the view falls back to vsList.
    list->SetThumbImages(nullptr);
    EXPECT_EQ(list->ViewStyle, vsList);
}

TEST_F(ListViewTest, AFlatHeaderWithoutABorderAroundItHasItsOwn)
{
    list->BorderStyle = sFlatRect;
    list->ColorBorder = clRed;
    list->ShowBorder = false;
    // The topmost line of pixels is the header's own border, in opaque red.
    EXPECT_EQ(form.Compose().Pixel(50, 0), 0xFFFF0000);
}

TEST_F(ListViewTest, ARaisedHeaderGoesOnBehindItsLastColumn)
{
    auto const edge = [&](int x) { return form.Compose().Pixel(x, 2); };
    // 310 lies behind the last column, which ends at 302, yet the light upper edge runs on there.
    // Pressing a column turns its edge dark.
    EXPECT_EQ(edge(310), 0xFFFFFFFF);
    person.MoveTo({list, {50, 10}});
    person.Press();
    EXPECT_EQ(edge(50), 0xFF808080);
}

TEST_F(ListViewTest, AListShowsAnItemInItsFirstColumn)
{
    list->ViewStyle = vsList;
    list->SetBounds(0, 0, 450, 60);
    int const left = list->GetItemRect(0).left;
    // First far to the right and then back: each time the column holding the item has to start
    // where item 0 stood at first.
    for (int index : {14, 0}) {
        list->MakeVisible(index);
        EXPECT_EQ(list->GetItemRect(index).left, left) << index;
    }
}

TEST_F(ListViewTest, PropertiesStayInTheirLimits)
{
    list->MinListColWidth = 30;
    EXPECT_EQ(list->MinListColWidth, 50);
    list->MaxListColWidth = 400;
    EXPECT_EQ(list->MaxListColWidth, 350);
    list->MaxListColWidth = 250;
    // The least width cannot pass the greatest: 300 is cut to 250. The outer limits are 50 and
    // 350.
    list->MinListColWidth = 300;
    EXPECT_EQ(list->MinListColWidth, 250);
    list->ViewStyle = vsSmallIcon;
    EXPECT_EQ(list->ViewStyle, vsList);
}

}
}
