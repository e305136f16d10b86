/*
 * Checks a bar with a thumb, selections with fades, markers and an enlarged view, mostly by
 * dragging and clicking with a simulated pointer. The fixture writes the bar's notifications into
 * one list, so tests can compare what was told and in which order. At turns a value into a place
 * on the bar, and Positions reads a selection back. The last test splits selections without any
 * window.
 */
#include "pictoreel/controls/trim_bar/trim_bar.h"
#include "tests/support/window_test.h"

namespace pictoreel {
namespace {

using testing::ElementsAre;

// A bar on which a pixel is 10 units of time.
class TrimBar : public WindowTest {
protected:
    TrimBar()
    {
        form->SetBounds(0, 0, 1000, 100);
        // The bar is 930 wide and 914 pixels are left between its margins, so 9140 makes 10 units
        // a pixel. The handlers are set after this, and it leaves nothing in the list.
        bar->SetRange(0, 9140);
        bar->OnChange = Told("change");
        bar->OnStartDragButton = Told("start");
        bar->OnLastChange = Told("last");
        bar->OnMouseUp = [this](auto...) { events.push_back("up"); };
        bar->OnEndChangingValue = Told("end");
        bar->OnChangeSelection = [this](auto, int index) { events.push_back("selection " + std::to_string(index)); };
        form->Show();
        Application().ProcessMessages();
    }

    TNotifyEvent Told(const char* name)
    {
        return [this, name](TComponent*) { events.push_back(name); };
    }
    // Whole pixels only: 4004 and 4000 give the same place.
    TPoint At(int value) const { return {8 + value / 10, 13}; }
    static std::vector<int> Positions(const TKVZMTSelection* selection)
    {
        // In order of time. SetPositions takes them in another order: start, end, fade-out,
        // fade-in.
        return {selection->SPos(), selection->FIN(), selection->FOUT(), selection->EPos()};
    }

    // The thumb leaves 8 pixels free on both sides, and the track begins there.
    TKVZMultyTrim* const bar = Add<TKVZMultyTrim>({0, 0, 930, 26});
    std::vector<std::string> events;
};

TEST_F(TrimBar, KeepsTheValueInTheRange)
{
    // The ends are swapped, and the value 0 is moved up to 100, which is the first change told.
    // Setting 20'000 twice changes it once.
    bar->SetRange(500, 100);
    EXPECT_EQ(bar->Value(), 100);
    bar->SetValue(20'000);
    bar->SetValue(20'000);
    EXPECT_EQ(bar->Value(), 500);
    EXPECT_THAT(events, ElementsAre("change", "change"));
    EXPECT_EQ(bar->EndView(), 500);
}

TEST_F(TrimBar, AClickJumpsAndADragMoves)
{
    person.Click(At(4000));
    EXPECT_EQ(bar->Value(), 4000);
    EXPECT_THAT(events, ElementsAre("change", "up", "end"));
    events.clear();
    // Taken 3 pixels right of its middle, the thumb keeps that distance. The pointer goes by way
    // of the half-way point, hence two changes between start and last.
    person.Drag(At(4030), At(6030));
    EXPECT_EQ(bar->Value(), 6000) << "the thumb stays where it was taken";
    EXPECT_THAT(events, ElementsAre("start", "change", "change", "last", "up", "end"));
    bar->MouseSupport = false;
    person.Click(At(1000));
    EXPECT_EQ(bar->Value(), 6000);
}

TEST_F(TrimBar, AHiddenThumbIsNotCaught)
{
    bar->SetValue(4000);
    bar->ShowThumb = false;
    events.clear();
    person.Drag(At(4000), At(6000));
    EXPECT_THAT(events, ElementsAre("change", "up", "end")) << "a click where it was let go";
    EXPECT_EQ(bar->HitTest(At(6000)).part, TKVZMultyTrim::kNothing);
}

TEST_F(TrimBar, ABarWithoutRoomStaysAtTheStart)
{
    bar->SetValue(5000);
    bar->SetBounds(0, 0, 20, 26);
    // Of 20 pixels only 4 are left between the margins, and this one is outside them. Ignoring the
    // click or going to the start are both accepted.
    person.Click(TPoint{1, 13});
    EXPECT_THAT(bar->Value(), testing::AnyOf(0, 5000));
    // An empty range leaves nothing to divide by, and clicking and drawing must still work.
    bar->SetRange(0, 0);
    person.Click(TPoint{10, 13});
    EXPECT_EQ(bar->Value(), 0);
    form->Compose();
}

TEST_F(TrimBar, SelectionsStayBetweenTheirNeighbours)
{
    struct {
        const char* what;
        bool fades;
        int from, to;
        std::vector<int> expected;
    } const drags[] = {
        {"start", false, 3000, 3500, {3500, 3500, 5000, 5000}},
        {"start past the neighbour", false, 3000, 100, {2000, 2000, 5000, 5000}},
        {"start past the end", false, 3000, 8000, {4999, 4999, 5000, 5000}},
        {"end past the neighbour", false, 5000, 9000, {3000, 3000, 7000, 7000}},
        {"end past the start", false, 5000, 0, {3000, 3000, 3001, 3001}},
        {"start with its fade", true, 3000, 2500, {2500, 3000, 4500, 5000}},
        {"start until its fade meets the other one", true, 3000, 8000, {4000, 4500, 4500, 5000}},
        {"end until its fade meets the other one", true, 5000, 0, {3000, 3500, 3500, 4000}},
        {"fade-in", true, 3500, 8000, {3000, 4500, 4500, 5000}},
        {"fade-out", true, 4500, 4000, {3000, 3500, 4000, 5000}},
    };
    // The neighbours end at 2000 and begin at 7000, and a selection keeps a length of at least 1.
    // An edge takes its fade of 500 along: the start stops at 4000, where its fade-in meets the
    // fade-out at 4500. Without fades, their positions lie on the edges.
    for (auto& drag : drags) {
        bar->Selections.Clear();
        bar->UseFade = drag.fades;
        bar->Selections.Insert(0)->SetPositions(1000, 2000, 2000, 1000);
        TKVZMTSelection* const selection = bar->Selections.Insert(1);
        selection->SetPositions(3000, 5000, drag.fades ? 4500 : 5000, drag.fades ? 3500 : 3000);
        bar->Selections.Insert(2)->SetPositions(7000, 8000, 8000, 7000);
        person.Drag(At(drag.from), At(drag.to));
        EXPECT_EQ(Positions(selection), drag.expected) << drag.what;
    }
    // None of these drags has taken the thumb along.
    EXPECT_EQ(bar->Value(), 0);
}

TEST_F(TrimBar, TheOwnerMayRefuseAChange)
{
    TKVZMTSelection* const selection = bar->Selections.Insert(0);
    selection->SetPositions(3000, 5000, 5000, 3000);
    std::vector<int> proposed;
    bar->OnChangingSelection = [&](auto, int, TKIVTLSelChanging change, int start, int end, int, int, bool& accept) {
        EXPECT_EQ(change, scEnd);
        EXPECT_EQ(start, 3000);
        proposed.push_back(end);
        accept = end < 6000;
    };
    person.Drag(At(5000), At(6500));
    // The drag proposes its half-way point and its end. The second is refused, so the first one
    // stays and is told once.
    EXPECT_THAT(proposed, ElementsAre(5750, 6500));
    EXPECT_EQ(selection->EPos(), 5750);
    EXPECT_THAT(events, ElementsAre("selection 0", "up"));
    person.Click(At(3000));
    EXPECT_EQ(bar->Value(), 3000) << "a click on a handle takes the thumb there";
    // Takes the thumb away from the handle that is dragged next. The handler has to go too, as it
    // expects changes of the end only.
    bar->SetValue(0);
    bar->OnChangingSelection = nullptr;
    bar->ShowBoundaryThumb = true;
    // Four pixels left of the start. Unlike the thumb, the edge goes to the pointer itself and
    // keeps no distance.
    person.Drag(At(2960), At(2500));
    EXPECT_EQ(selection->SPos(), 2500) << "by the handle outside";
    selection->SetSPos(3000);
    selection->LockStart = true;
    person.Drag(At(3000), At(4000));
    EXPECT_EQ(selection->SPos(), 3000);
}

TEST_F(TrimBar, MarkersAreDraggedUnlessFixed)
{
    bar->Markers.Insert(0)->SetValue(3000);
    bar->Markers.Insert(1)->SetValue(6000);
    bar->Markers[1]->SetFixed(true);
    person.Drag(At(3000), At(4000));
    EXPECT_EQ(bar->Markers[0]->Value(), 4000);
    person.Click(At(6070));
    EXPECT_EQ(bar->Value(), 6000);
    bar->SetValue(0);
    person.Drag(At(6070), At(8000));
    EXPECT_EQ(bar->Value(), 8000) << "let go elsewhere, it counts as a click there";
    // With two markers, 2 is the last place where one can be inserted.
    EXPECT_THROW(bar->Markers.Insert(3), std::out_of_range);
}

TEST_F(TrimBar, ShowsAPartOfTheRangeLarger)
{
    bar->SetBounds(0, 0, 930, 78);
    bar->ShowZoom = true;
    bar->SetViewRange(2000, 4000);
    // The middle of the 914 pixels, 8 + 457, so the middle of the view.
    person.Click(TPoint{465, 65});
    EXPECT_EQ(bar->Value(), 3000);
    // The window 2000..4000 stands at 208..408 here and is taken inside. Moving by 588 pixels
    // would end it at 9880; it stops at 9140 and keeps its width of 2000.
    person.Drag(TPoint{312, 30}, TPoint{900, 30});
    EXPECT_EQ(bar->EndView(), 9140) << "the window stops at the end";
    EXPECT_EQ(bar->StartView(), 7140);
    person.Drag(TPoint{721, 13}, TPoint{925, 13});
    EXPECT_EQ(bar->StartView(), 9139) << "an edge stops before the other one";
}

TEST_F(TrimBar, APressIsNoDragUntilThePointerMoves)
{
    // The pointer's pixel stands for 4000, so a press that counted as a move would lose the 4.
    bar->SetValue(4004);
    person.MoveTo(At(4004));
    person.Press();
    person.MoveTo(At(4004));
    person.Release();
    EXPECT_EQ(bar->Value(), 4004);
}

TEST_F(TrimBar, ASkinFillsItAtAnyHeight)
{
    TspSkinData skin(nullptr);
    TBitmap picture(9, 9);
    TCanvas(picture).FillRect(picture.Area(), clFuchsia);
    skin.Pictures.push_back(std::move(picture));
    auto& record = skin.Add<TKVZMultyTrimSkinData>("KVZMultyTrim");
    record.PictureIndex = 0;
    record.SetPiece(SkinPiece::Cut({0, 0, 9, 9}, {3, 3}, {6, 6}));
    bar->ShowThumb = false;
    bar->SetSkinData(&skin);
    bar->SetBounds(0, 0, 15, 13);
    // The last pixel at the lower right, in a bar hardly larger than the picture.
    EXPECT_EQ(form->Compose().Pixel(14, 12), 0xFFFF00FF);
}

TEST_F(TrimBar, MarkersHaveTheSizesOfTheirPictures)
{
    TspSkinData skin(nullptr);
    auto& record = skin.Add<TKVZMultyTrimSkinData>("KVZMultyTrim");
    record.MarkerRect = {0, 0, 4, 4};
    record.FixedMarkerRect = {0, 0, 8, 6};
    record.YForMarker = 10;
    bar->SetSkinData(&skin);
    bar->Markers.Insert(0)->SetFixed(true);
    TRect drawn;
    bar->OnCustomDraw = [&](auto, MTTypeDraw part, int, bool, TCanvas&, const TRect& place, bool&) {
        if (part == mtdMarker)
            drawn = place;
    };
    form->Compose();
    // A fixed marker takes the size of its own rectangle and is centred on YForMarker.
    EXPECT_EQ(drawn.Size(), (TSize{8, 6}));
    EXPECT_EQ(drawn.Centre().y, 10);
}

TEST(TrimSelections, AreSplit)
{
    struct {
        int at;
        std::vector<std::vector<int>> expected;
    } const cases[] = {
        {100, {{100, 200, 400, 500}}},
        {500, {{100, 200, 400, 500}}},
        {150, {{100, 150, 150, 150}, {150, 200, 400, 500}}},
        {300, {{100, 200, 300, 300}, {300, 300, 400, 500}}},
        {450, {{100, 200, 400, 450}, {450, 450, 450, 500}}},
    };
    // A cut at either end splits nothing. Otherwise each part keeps the fades that fall into it,
    // and the others shrink to the cut: at 150 the first part fades in up to 150, and the second
    // goes on fading in to 200.
    for (auto& c : cases) {
        TKVZMTSelections selections;
        selections.SetUseFade(true);
        selections.Insert(0)->SetPositions(100, 500, 400, 200);
        EXPECT_EQ(selections.Split(0, c.at), c.expected.size() == 2);
        std::vector<std::vector<int>> parts;
        for (auto& part : selections)
            parts.push_back({part->SPos(), part->FIN(), part->FOUT(), part->EPos()});
        EXPECT_EQ(parts, c.expected) << c.at;
    }
}

}
}
