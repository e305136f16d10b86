/*
 * Checks the ruler above a timeline: the part of the time range it shows, the cursor, the markers,
 * and how dragging, the wheel and playing change them. Tests set a view or cursor through the
 * ruler's methods or move a simulated pointer to a time with At, then read the view back with
 * View. The range is 9000 units unless a test changes it, on 900 pixels from x = 100, so a pixel
 * is 10 units in the full view.
 */
#include "desk.h"

namespace pictoreel {
namespace {

class Ruler : public TimelineDesk {
protected:
    std::vector<double> View() const { return {ruler->StartView(), ruler->EndView()}; }
};

TEST_F(Ruler, KeepsTheViewInItsRange)
{
    struct {
        double start, end;
        std::vector<double> expected;
    } const views[] = {
        {800, 200, {200, 800}},
        {100, 100, {99, 100}},
        {0, 0, {0, 1}},
        {-50, 20'000, {0, 9000}},
        {9500, 9600, {8999, 9000}},
    };
    // Ends in the wrong order are swapped, and the view keeps a width of at least 1. An empty one
    // at 100 opens to the left, 99..100; at 0 there is no room there, so it becomes 0..1.
    for (auto& view : views) {
        ruler->SetViewRange(view.start, view.end);
        EXPECT_EQ(View(), view.expected) << view.start << ".." << view.end;
    }
    ruler->SetViewRange(8000, 8500);
    int told = 0;
    ruler->OnViewRangeChange = [&](auto) { told++; };
    // The old view lies wholly past the new end, and the whole new range is shown instead. This is
    // not told to the handler, nor is setting the start it already has.
    ruler->SetMaxPos(5000);
    EXPECT_EQ(View(), (std::vector<double>{0, 5000}));
    ruler->SetStartView(0);
    EXPECT_EQ(told, 0);
}

TEST_F(Ruler, ShowsChangesWhenTheyAreComplete)
{
    TKIVLine3* const line = timeline->AddLine();
    // Without the bar, a changed picture can only come from the ruler and the rows. Both rounds
    // compare with the same picture, so the first has to undo all it did.
    timeline->ShowHScrol = svHide;
    TBitmap const before = form->Compose();
    for (bool by_timeline : {true, false}) {
        by_timeline ? timeline->BeginUpdate() : ruler->BeginUpdate();
        ruler->SetMaxPos(20'000);
        ruler->SetViewRange(5000, 6000);
        AddClip(line, 5000, 5500);
        ruler->SetViewRange(0, 9000);
        EXPECT_EQ(form->Compose(), before);
        by_timeline ? timeline->EndUpdate() : ruler->EndUpdate();
        EXPECT_NE(form->Compose(), before);
        line->ClearSelections();
        ruler->SetMaxPos(9000);
        EXPECT_EQ(form->Compose(), before);
    }
}

TEST_F(Ruler, Zooms)
{
    ruler->SetViewRange(0, 1000);
    ruler->SetSelectPos(600);
    // Half the width, 500, is laid around the cursor at 600. Zooming out below doubles 200 to 400
    // about the view's own middle, 300.
    ruler->ZoomIn();
    EXPECT_THAT(View(), ElementsAre(350, 850));
    ruler->SetViewRange(200, 400);
    ruler->ZoomOut();
    EXPECT_THAT(View(), ElementsAre(100, 500));
    ruler->SetViewRange(599, 602);
    ruler->ZoomIn();
    EXPECT_THAT(View(), ElementsAre(600, 601));
}

TEST_F(Ruler, HoldsTheCursorInItsLimits)
{
    // A position beyond the whole range is refused and the cursor stays at 0, whereas one beyond
    // the cursor's own limit is cut to it.
    ruler->SetSelectPos(9001);
    EXPECT_EQ(ruler->SelectPos(), 0);
    ruler->SetMaxCursorPos(500);
    ruler->SetSelectPos(700);
    EXPECT_EQ(ruler->SelectPos(), 500);
    ruler->SetMaxCursorPos(300);
    EXPECT_EQ(ruler->SelectPos(), 300);

    std::vector<double> asked;
    ruler->OnPosChanging = [&](auto, double& position, bool&) { asked.push_back(position); };
    person.Click(At(100));
    Pause();
    person.Drag(At(100), At(2000));
    EXPECT_EQ(asked.back(), 300);
}

TEST_F(Ruler, AClickPutsTheCursor)
{
    int changes = 0;
    ruler->OnPosChange = [&](TComponent* sender) { changes += sender == timeline; };
    person.Click(At(4000));
    EXPECT_EQ(ruler->SelectPos(), 4000);
    person.Click(At(4000));
    EXPECT_EQ(changes, 1);
    // The owner may also change the position. It is judged before rounding, so 5300 is accepted
    // and becomes 5000, while 7000 is refused.
    ruler->OnPosChanging = [](auto, double& position, bool& accept) {
        accept = position < 6000;
        position = std::round(position / 1000) * 1000;
    };
    Pause();
    person.Drag(At(4000), At(5300));
    EXPECT_EQ(ruler->SelectPos(), 5000);
    person.Click(At(7000));
    EXPECT_EQ(ruler->SelectPos(), 5000);
}

TEST_F(Ruler, DraggingSidewaysZoomsAboutTheCursor)
{
    ruler->SetSelectPos(4500);
    ruler->SetViewRange(4000, 5000);
    person.Drag(TPoint{500, 12}, TPoint{300, 12}); // 400 to 200 pixels from the ruler's left
    // Half the distance from the left edge doubles the width, 1000 * 400 / 200, and the cursor
    // stays in the middle of the 900 pixels.
    EXPECT_NEAR(ruler->EndView() - ruler->StartView(), 2000, 3);
    EXPECT_NEAR(ruler->PosToPixel(4500), 450, 2);
    // Here the starting distance is 0, and the view must still keep a width of 1.
    person.Drag(TPoint{100, 12}, TPoint{800, 12}); // from the very edge
    EXPECT_GE(ruler->EndView() - ruler->StartView(), 1);
    ruler->ZoomFull();
    person.holding = ssCtrl;
    person.TurnWheel(At(2000), 3);
    EXPECT_LT(ruler->EndView(), 9000);
    EXPECT_NEAR(ruler->PosToPixel(2000), 200, 2) << "what is under the pointer stays there";
}

TEST_F(Ruler, ScrollsWithACursorDraggedPastTheEdge)
{
    // The window is made wider than the ruler so that the pointer can pass the edge and still be
    // inside it.
    form->SetBounds(0, 0, 1200, 325);
    ruler->SetViewRange(0, 1000);
    ruler->SetSelectPos(500);
    person.MoveTo(At(500));
    person.Press();
    person.MoveTo(TPoint{1010, 12});
    Clock::Main().Advance(300);
    EXPECT_THAT(View(), ElementsAre(240, 1240)) << "twice three steps of 40";
    EXPECT_EQ(ruler->SelectPos(), 1240);
    person.MoveTo(At(1000));
    Clock::Main().Advance(300);
    EXPECT_EQ(ruler->SelectPos(), 1000);
    person.Release();
    EXPECT_THAT(View(), ElementsAre(240, 1240));
}

TEST_F(Ruler, MarkersAreDraggedUnlessFixed)
{
    ruler->Markers.AddMarker(2000)->Hint = "Lunch";
    ruler->Markers.AddMarker(6000)->Fixed = true;
    int moved = -1;
    ruler->OnMarkerPosChange = [&](auto, int index) { moved = index; };
    person.Drag(At(2000), At(3000));
    EXPECT_EQ(ruler->Markers[0]->Value(), 3000);
    EXPECT_EQ(moved, 0);
    person.Click(At(6030));
    EXPECT_EQ(ruler->SelectPos(), 6000) << "a fixed one draws the cursor to itself";
}

TEST_F(Ruler, MarkersTellWhatChanged)
{
    TKIVMarkers3 markers;
    std::vector<const TKIVMarker3*> told;
    markers.OnChange = [&](const TKIVMarker3* marker) { told.push_back(marker); };
    TKIVMarker3* const lunch = markers.AddMarker(2000);
    TKIVMarker3* const supper = markers.InsertMarker(0, 6000);
    EXPECT_THAT(std::exchange(told, {}), ElementsAre(lunch, supper));
    lunch->SetValue(3000);
    lunch->SetValue(3000);
    markers.Move(0, 1);
    EXPECT_EQ(markers[0], supper);
    EXPECT_THAT(std::exchange(told, {}), ElementsAre(lunch)) << "the order shows nowhere";
    markers.SetActivedMarker(1);
    markers.Delete(0);
    markers.Delete(5);
    // Changes that belong to no single marker are told with null. Three calls give two of these,
    // as there is no marker 5.
    EXPECT_THAT(told, ElementsAre(nullptr, nullptr));
}

TEST_F(Ruler, MarkersStayInReach)
{
    TKIVMarker3* const marker = ruler->Markers.AddMarker(2000);
    // Takes the cursor away from 0, where it would stand at the left edge together with the
    // marker.
    ruler->SetSelectPos(5000);
    form->SetBounds(0, 0, 1200, 325);
    for (int beyond : {-100, 1100}) {
        person.Drag(At(marker->Value()), TPoint{beyond, 12});
        // Takes the marker up again at the ruler's edge, which works only if it stopped there. The
        // 10 units allowed are one pixel.
        person.Drag(TPoint{beyond < 0 ? 100 : 999, 12}, At(2000));
        EXPECT_NEAR(marker->Value(), 2000, 10) << beyond;
    }
    TBitmap const before = form->Compose();
    marker->SetFullDraw(true);
    EXPECT_NE(form->Compose(), before);
    marker->SetFullDraw(false);
    EXPECT_EQ(form->Compose(), before);
}

TEST_F(Ruler, TheMovingCursorTurnsPages)
{
    TKIVSelection3* const clip = AddClip(timeline->AddLine(), 0, 500);
    ruler->SetViewRange(0, 1000);
    timeline->BeginMoveCursor();
    timeline->DrawMoveCursor(1001);
    EXPECT_THAT(View(), ElementsAre(1000, 2000));
    // One call turns one page, even though 8700 lies several pages on.
    timeline->DrawMoveCursor(8700);
    EXPECT_THAT(View(), ElementsAre(2000, 3000));
    ruler->ZoomFull();
    person.Drag(At(250, clip->Line()), At(2000, clip->Line()));
    EXPECT_THAT(Times(clip), ElementsAre(0, 500)) << "nothing is edited while the album plays";
    timeline->EndMoveCursor();
    Pause();
    person.Drag(At(250, clip->Line()), At(2250, clip->Line()));
    EXPECT_THAT(Times(clip), ElementsAre(2000, 2500));
}

TEST_F(Ruler, PlayingEndsADrag)
{
    int changes = 0;
    ruler->OnPosChange = [&](auto) { changes++; };
    person.MoveTo(At(0));
    person.Press();
    person.MoveTo(At(1000));
    // Playing ends the drag at once and its position is told. Moving and releasing afterwards
    // change nothing.
    timeline->BeginMoveCursor();
    EXPECT_EQ(changes, 1);
    person.MoveTo(At(2000));
    person.Release();
    EXPECT_EQ(ruler->SelectPos(), 1000);
    EXPECT_EQ(changes, 1);
}

TEST_F(Ruler, ATimelineIsLaidOutAnewWithoutIt)
{
    delete ruler;
    EXPECT_EQ(timeline->Scale(), nullptr);
    EXPECT_EQ(timeline->Area().Top(), timeline->HeadWidth / 3);
}

}
}
