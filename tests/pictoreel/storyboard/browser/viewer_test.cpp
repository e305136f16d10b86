/*
 * Checks the list viewer by itself, without files or pictures, by its cell rectangles, its
 * selected indices and its events. The fixture fixes the size of items and viewer, so tests can
 * name points in the gaps by number; {5, 5} lies before the first cell. A test sets the count,
 * lets the simulated person press keys or buttons and compares the whole selection, so an item
 * selected by mistake is noticed as well.
 */
#include "common/controls/skin_records.h"
#include "pictoreel/storyboard/browser/list_viewer.h"
#include "tests/support/window_test.h"

namespace pictoreel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class ListViewer : public WindowTest {
protected:
    ListViewer()
    {
        form->SetBounds(0, 0, 700, 400);
        viewer->SetItemWidth(100);
        viewer->SetItemHeight(100);
        form->Show();
        Application().ProcessMessages();
    }

    // Gives the indices in list order, whatever the order of the clicks.
    std::vector<int> Selected() const
    {
        std::vector<int> selected;
        for (int i = 0; i < viewer->Count(); i++)
            if (viewer->Items(i)->Selected())
                selected.push_back(i);
        return selected;
    }
    Person::Spot At(int index) const { return {viewer, viewer->CellRect(index).Centre()}; }
    // The keys are let go afterwards, since person would otherwise hold them during the next key
    // or click.
    void Click(int index, TShiftState keys = {})
    {
        person.holding = keys;
        person.Click(At(index));
        person.holding = {};
    }
    bool IsWholeInView(int index) const
    {
        TRect const cell = viewer->CellRect(index);
        // The intersection equals the cell only when no part of it is cut off.
        return (cell & viewer->ClientRect()) == cell;
    }

    // Three columns: 340 pixels beside the scroll bar.
    TKVZListViewer* const viewer = Add<TKVZListViewer>({0, 0, 340 + kScrollBarSize, 300});
};

}

TEST_F(ListViewer, FillsItsRows)
{
    struct {
        eAutoSizeType auto_size;
        int gap;
        TRect second; // cell
    } const cases[] = {
        {astNone, 10, {120, 10, 220, 110}},
        {astInterval, 4, {120, 10, 220, 110}},
        {astWidth, 10, {120, 10, 220, 110}},
        {astWidth, 1, {114, 10, 226, 110}},
    };
    viewer->SetCount(7);
    // Three cells of 100 leave 40 of the 340 pixels. Stretched intervals share them among four
    // gaps, so a wanted gap of 4 becomes 10. Stretched widths keep the gap: with 1, the cells get
    // (340 - 4) / 3 = 112 pixels and the second runs from 114 to 226. The vertical gap stays 10
    // throughout.
    for (auto& [auto_size, gap, second] : cases) {
        viewer->AutoSize = auto_size;
        viewer->XBetweenItem = gap;
        EXPECT_EQ(viewer->CellRect(1), second) << auto_size << " " << gap;
        EXPECT_EQ(viewer->ItemWidth(), second.Width()) << auto_size << " " << gap;
        EXPECT_EQ(viewer->CellRect(3).left, viewer->CellRect(0).left) << auto_size << " " << gap;
    }
}

TEST_F(ListViewer, ASkinsCornersFrameTheItems)
{
    TspSkinData skin(nullptr);
    skin.Pictures.emplace_back(20, 20);
    auto& record = skin.Add<common::TKVZThumbnailBrowserData>("items");
    record.PictureIndex = 0;
    record.SetPiece({{0, 0, 20, 20}, {6, 6, 14, 14}, {2, 3}, {18, 3}, {2, 17}, {18, 17}});
    viewer->SetCount(1);
    viewer->SetSkinDataName("items");
    viewer->SetSkinData(&skin);
    // The usual gap of 10 plus the piece's first corner point {2, 3} gives {12, 13}; the inner
    // rectangle that starts at {6, 6} plays no part in it.
    EXPECT_EQ(viewer->CellRect(0).TopLeft(), (TPoint{12, 13}));
}

TEST_F(ListViewer, KeysLeadToEveryItemAtAnyWidth)
{
    viewer->SetCount(50);
    viewer->SetFocus();
    for (TKVZOrientation orientation : {Vertical, Horizontal}) {
        viewer->Orientation = orientation;
        for (int width = 160; width < 700; width += 13) {
            viewer->SetWidth(width);
            person.Key(VK_HOME);
            for (int i = 0; i < viewer->Count(); i++) {
                ASSERT_THAT(Selected(), ElementsAre(i)) << width;
                ASSERT_TRUE(IsWholeInView(i)) << i << " in " << width;
                person.Key(VK_RIGHT);
            }
            // Going back mixes page and single steps from the last item. The limit on steps turns
            // a key that gets stuck into a failure instead of an endless loop.
            for (int steps = 0; orientation == Vertical && viewer->FirstSelected()->Index() > 0; steps++) {
                person.Key(steps % 2 ? VK_UP : VK_PRIOR);
                ASSERT_LT(steps, viewer->Count());
            }
        }
    }
}

TEST_F(ListViewer, AKeySelectsEvenTheOnlyItem)
{
    viewer->SetCount(1);
    viewer->SetFocus();
    person.Key(VK_DOWN);
    EXPECT_THAT(Selected(), ElementsAre(0));
}

TEST_F(ListViewer, OneSideFollowsTheOther)
{
    viewer->SaveAspect = true;
    // The last argument says which side leads. With true the width of 50 counts and the 7 is
    // ignored; with false the height of 80 does. Both cells are square because the fixture set 100
    // by 100.
    viewer->SetItemMetrics(50, 7, 3, 4, true);
    EXPECT_EQ(viewer->CellRect(0), TRect::At({3, 4}, {50, 50}));
    viewer->SetItemMetrics(7, 80, 3, 4, false);
    EXPECT_EQ(viewer->CellRect(0), TRect::At({3, 4}, {80, 80}));
}

TEST_F(ListViewer, TellsEveryKeyFirst)
{
    viewer->SetCount(3);
    viewer->SetFocus();
    std::string told;
    viewer->OnWMChar = [&](TComponent*, TKey key, TShiftState, bool& handled) {
        told += std::to_string(key) + (handled ? "! " : " ");
        handled = true;
    };
    form->OnShortCut = [&](TKey, TShiftState, bool&) { told += "shortcut "; };
    for (TKey key : {VK_DOWN, VK_TAB, VK_F1})
        person.Key(key);
    // The exclamation mark shows that Down (40) arrives already marked as handled, while Tab (9)
    // and F1 (112) do not. The handler marks each key in turn, so no shortcut is asked for
    // afterwards.
    EXPECT_EQ(told, "40! 9 112 ");
}

TEST_F(ListViewer, SelectsWithTheMouse)
{
    viewer->SetCount(9);
    // Nothing has been clicked yet, so the range starts at item 0.
    Click(2, ssShift);
    EXPECT_THAT(Selected(), ElementsAre(0, 1, 2));
    person.Key(VK_END);
    // A key moves the start of the range too: End went to 8, so this click takes 7 and 8.
    Click(7, ssShift);
    EXPECT_THAT(Selected(), ElementsAre(7, 8));
    Click(1);
    EXPECT_THAT(Selected(), ElementsAre(1));
    Click(4, ssShift);
    EXPECT_THAT(Selected(), ElementsAre(1, 2, 3, 4));
    Click(2, ssCtrl);
    EXPECT_THAT(Selected(), ElementsAre(1, 3, 4));
    int changes = 0;
    viewer->OnChangeSelection = [&](TComponent*) { changes++; };
    Click(3);
    EXPECT_THAT(Selected(), ElementsAre(1, 3, 4)); // all of them may be dragged away
    EXPECT_EQ(changes, 1) << "told of the press all the same";
    viewer->OnChangeSelection = nullptr;
    Click(0);
    EXPECT_THAT(Selected(), ElementsAre(0));
    person.Key('A', ssCtrl);
    EXPECT_EQ(Selected().size(), 9u);
    person.Click({viewer, {5, 5}});
    EXPECT_THAT(Selected(), IsEmpty());

    Click(1);
    person.MoveTo({viewer, {5, 5}});
    person.Press();
    EXPECT_THAT(Selected(), ElementsAre(1)) << "until the release";
    person.Release();
    EXPECT_THAT(Selected(), IsEmpty());
    person.Drag(At(1), {viewer, {5, 5}});
    EXPECT_THAT(Selected(), IsEmpty()) << "wherever the press was";

    viewer->SelectAll();
    viewer->OnSelectItem = [](TComponent*, TKVZListItem*, bool) { FAIL(); };
    // The given item keeps its selection and the others lose theirs; with false, no item is
    // reported, or the handler would fail the test.
    viewer->ClearSelection(false, viewer->Items(4));
    EXPECT_THAT(Selected(), ElementsAre(4));
    viewer->OnSelectItem = nullptr;

    viewer->MultySelect = false;
    viewer->CanExistNoSelectItem = false;
    Click(1);
    std::vector<std::pair<int, bool>> told;
    viewer->OnSelectItem = [&](TComponent*, TKVZListItem* item, bool selected) {
        told.emplace_back(item->Index(), selected);
    };
    Click(2, ssShift);
    // With single selection Shift has no effect, and the old item is reported as released before
    // the new one as selected. A click beside the items then changes nothing, as one must stay
    // selected.
    EXPECT_THAT(told, ElementsAre(std::pair(1, false), std::pair(2, true)));
    person.Click({viewer, {5, 5}});
    EXPECT_THAT(Selected(), ElementsAre(2));
}

TEST_F(ListViewer, AFrameSelectsAndScrolls)
{
    viewer->SetCount(30);
    // The frame starts between the first two columns, at 115, and ends between the last two, at
    // 225, so it touches the middle column alone.
    person.MoveTo({viewer, {115, 5}});
    person.Press();
    person.MoveTo({viewer, {225, 60}});
    EXPECT_THAT(Selected(), ElementsAre(1));
    person.MoveTo({viewer, {225, 395}});
    // The pointer is now below the viewer, which ends at 300, and time makes it scroll. Thirty
    // items in three columns are ten rows, and the frame has to keep its start in the contents to
    // collect the middle item of each.
    Clock::Main().Advance(10'000);
    Application().ProcessMessages();
    EXPECT_THAT(Selected(), ElementsAre(1, 4, 7, 10, 13, 16, 19, 22, 25, 28));
    person.Release();
}

TEST_F(ListViewer, ItemsMayGoWhileTheyAreSelected)
{
    viewer->SetCount(9);
    Click(3);
    // The handler removes items from within the notice about them, so the viewer must not rely on
    // an item, or on its old count, once an event has returned.
    viewer->OnSelectItem = [&](TComponent*, TKVZListItem*, bool) { viewer->SetCount(2); };
    Click(5);
    Click(1);
    person.Key('A', ssCtrl);
    person.Key(VK_END);
    EXPECT_EQ(viewer->Count(), 2);
}

}
