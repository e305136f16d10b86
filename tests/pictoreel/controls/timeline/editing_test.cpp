/*
 * Drags, clicks and hovers as a person would, then checks where clips, fades, curves, tracks and
 * hints end up. The fixture puts one clip from 1000 to 3000 on the first of two tracks; a test
 * adds neighbours, options or listeners, drags with the person and reads the result back from the
 * clip. With 10 units to a pixel and a header of 100 pixels, At(2000, track) lies at pixel 300,
 * unless a test changes the ruler's view. In many tests a drag starts from where the one before it
 * ended, so their order matters. Where a press returns to the same pixel, Pause comes first, or it
 * would count as a double click.
 */
#include "desk.h"

namespace pictoreel {
namespace {

class Editing : public TimelineDesk {
protected:
    // Every notice of a changed clip, as it comes.
    void WriteDown()
    {
        // The questions are written with a question mark and the notices of a done change with an
        // exclamation mark, each followed by the number of its kind, so one string shows the order
        // across the listeners.
        timeline->OnSelectionChangeing = [this](auto, auto kind, auto, auto, auto&, auto&, auto&, auto&) {
            heard += "?" + std::to_string(kind) + " ";
        };
        timeline->OnSelectionChange = [this](auto, auto kind, auto, auto, auto, auto, auto, auto) {
            heard += "!" + std::to_string(kind) + " ";
        };
        timeline->OnChangeEnvelopePoint = [this](auto...) { heard += "~ "; };
    }

    // Of a point of a curve on the clip.
    TPoint Place(const TKIVEnvelope3& curve, int point) const
    {
        // The curve is drawn in the clip's rectangle less the radius of its points above and
        // below, so that a point at 0 or 1 is still whole. Heights count from the bottom: with 0.5
        // the point lies half way up this smaller area.
        TRect const area = clip->DrawRect().Inset(0, curve.PointRadius());
        double const height = curve.GetValueY(point) * area.Height();
        return {timeline->PixelOf(clip->StartPos() + curve.GetValueX(point)),
            timeline->Area().Top() + area.bottom - static_cast<int>(height)};
    }

    TKIVLine3* const track = timeline->AddLine();
    TKIVLine3* const other = timeline->AddLine();
    TKIVSelection3* const clip = AddClip(track, 1000, 3000);
    std::string heard;
};

TEST_F(Editing, MovesClips)
{
    // The obstacle for the third and fourth drag. The third would bring the clip to 3500..5500 and
    // is set back to end at 5000; the fourth would bring it to 5700..7700 and is pushed on to
    // begin at 6000.
    AddClip(track, 5000, 6000);
    struct {
        const char* what;
        TPoint from, to;
        std::vector<double> expected;
    } const drags[] = {
        {"along the track", At(2000, track), At(2500, track), {1500, 3500}},
        {"out of the range, where it is held", At(2500, track), At(100, track), {0, 2000}},
        {"onto another clip, before which there is room", At(1000, track), At(4500, track), {3000, 5000}},
        {"onto another clip, behind which there is room", At(4000, track), At(6700, track), {6000, 8000}},
        {"to another track", At(7000, track), At(2000, other), {1000, 3000}},
    };
    // The clip is not put back between the drags: the second one presses at 2500 because the first
    // left the clip at 1500..3500, and would move it by -2400 to -900 if the range did not hold it
    // at 0.
    for (auto& drag : drags) {
        person.Drag(drag.from, drag.to);
        EXPECT_EQ(Times(clip), drag.expected) << drag.what;
    }
    EXPECT_EQ(clip->Line(), other);
    EXPECT_EQ(timeline->GetSelectSelection(), clip);
}

TEST_F(Editing, AMovedClipKeepsItsLength)
{
    struct {
        const char* what;
        TKIVTLSuperposition superposition;
        std::vector<double> before;
        double to;
        std::vector<double> after;
    } const drags[] = {
        {"longer than the ruler's range", spNone, {0, 12'000}, 2010, {0, 12'000}},
        {"longer, and it may overlap others", spInsertIn, {0, 12'000}, 2010, {0, 12'000}},
        {"snapped to an end beyond the start", spInsertIn, {1000, 3000}, 1020, {0, 2000}},
        {"by whole units", spNone, {1000, 3000}, 2010, {1010, 3010}},
    };
    // In the third case the clip would come to 20..2020, where its end is 3 pixels from the end of
    // this neighbour at 1990. Snapping there would need a start of -10, so the start is held at 0
    // and the end goes to 2000 instead of the clip being cut.
    timeline->AlignInterval = 4;
    AddClip(other, 300, 1990);
    for (auto& drag : drags) {
        timeline->Superposition = drag.superposition;
        // The case before has moved the clip, and the press comes at the same pixel in each round,
        // hence both the new position and the pause.
        clip->SetPos(drag.before[0], drag.before[1]);
        Pause();
        person.Drag(At(2000, track), At(drag.to, track));
        EXPECT_EQ(Times(clip), drag.after) << drag.what;
    }
}

TEST_F(Editing, NeighboursStopAnEdgeWhereverTheyLie)
{
    // The ends lie between whole units on purpose: an edge rounded to a whole unit would overlap
    // its neighbour or leave a gap, and the checks below allow no overlap and a gap of less than
    // 1.
    clip->SetPos(1000.4, 3000.6);
    TKIVSelection3* const next = AddClip(track, 5000, 7000);
    // First the start of the right clip is pulled far into the left one, then the end of the left
    // clip into the right one, then the start of the right one again. Each drag begins at the
    // border that the last one has left near 3000.
    struct {
        double from, to;
    } const edges[] = {{5000, 2000}, {2990, 6000}, {3010, 1500}};
    for (auto [from, to] : edges) {
        person.Drag(At(from, track), At(to, track));
        EXPECT_LE(clip->EndPos(), next->StartPos()) << from;
        EXPECT_LT(next->StartPos() - clip->EndPos(), 1) << from;
    }
}

TEST_F(Editing, AClipWithoutRoomStays)
{
    // The gap between these two is 900..1800, too short for a clip of 2000 units, and nothing is
    // free behind them up to the ruler's end at 9000.
    AddClip(other, 0, 900);
    AddClip(other, 1800, 9000);
    person.Drag(At(2000, track), At(2000, other));
    EXPECT_EQ(clip->Line(), track);
    EXPECT_THAT(Times(clip), ElementsAre(1000, 3000));
}

TEST_F(Editing, TrimsAndTellsEachStep)
{
    AddClip(track, 4000, 5000);
    TKIVEnvelope3* const loudness = clip->AddEnvelope(etPolyline, 0, 1);
    // A hidden curve leaves the press to the clip's edge, so that the drag trims the clip instead
    // of changing a point or a segment.
    loudness->SetVisible(false);
    WriteDown();
    // The press is one pixel inside the end. The edge goes to the pointer's own time, 2000, and
    // not by the distance of the drag, which would give 2010.
    person.Drag(At(2990, track), At(2000, track));
    EXPECT_THAT(Times(clip), ElementsAre(1000, 2000));
    // The change is told after the questions of the steps, one last question follows it, and the
    // two points of the curve are told at the very end.
    EXPECT_EQ(heard, "?0 ?2 ?2 ?2 !2 ?5 ~ ~ ") << "curves follow the clip";
    EXPECT_DOUBLE_EQ(loudness->GetValueX(1), 1000);
    // The curve rose from 0 to 1 in 2000 units. Cut at 1000 it ends at 0.5; squeezed into the
    // shorter clip it would still end at 1.
    EXPECT_DOUBLE_EQ(loudness->GetValueY(1), 0.5) << "the curve is cut, not squeezed";

    person.Drag(At(2000, track), At(4500, track));
    EXPECT_THAT(Times(clip), ElementsAre(1000, 4000)) << "the neighbour stops it";
    person.Drag(At(1000, track), At(1500, track));
    EXPECT_THAT(Times(clip), ElementsAre(1500, 4000));
    // The new start lies 500 units into the old curve, half way up the piece that rises from 0 to
    // 0.5 in 1000 units. Had the drag to 4000 stretched that piece over 3000 units, the value here
    // would be about 0.08.
    EXPECT_DOUBLE_EQ(loudness->GetEnvelopeValue(0), 0.25) << "points stay with their time";
}

TEST_F(Editing, ListenersCorrectTheEdge)
{
    // The times come by reference, and what the listener writes wins over the pointer: the end
    // goes to 2500 although the pointer is released at 2000.
    timeline->OnSelectionChangeing = [](auto, auto kind, auto, auto, auto&, double& end, auto&, auto&) {
        if (kind == scEnd)
            end = 2500;
    };
    person.Drag(At(2990, track), At(2000, track));
    EXPECT_THAT(Times(clip), ElementsAre(1000, 2500));
}

TEST_F(Editing, ListenersCorrectTheFirstAndTheLastStep)
{
    // The first handle is the clip's end; the second is 2 pixels before 2500, where the fade out
    // of 500 units begins. The listener's start and fade in must be taken over in both kinds of
    // drag, though neither handle has to do with them.
    for (double handle : {2990.0, 2480.0}) {
        for (TKIVTLSelChanging step : {scBegin, scFinish}) {
            // The listener has changed the start and the fade in the round before, and the curve
            // was trimmed with the clip, so both are made anew.
            clip->SetTimes({1000, 3000, 0, 500});
            clip->ClearEnvelope();
            TKIVEnvelope3* const loudness = clip->AddEnvelope(etPolyline, 0, 1);
            loudness->SetVisible(false);
            timeline->OnSelectionChangeing = [&](auto, auto kind, auto, auto, double& start, auto&, double& fade_in,
                                                 auto&) {
                if (kind == step) {
                    start = 500;
                    fade_in = 200;
                }
            };
            Pause();
            person.Drag(At(handle, track), At(handle - 100, track));
            EXPECT_EQ(clip->StartPos(), 500) << handle << " " << step;
            EXPECT_EQ(clip->FadeIn(), 200) << handle << " " << step;
            EXPECT_EQ(loudness->GetValueX(loudness->GetCount() - 1), clip->Length()) << handle << " " << step;
            // With the start moved from 1000 to 500, what was 1000 units into the curve is now
            // 1500 units into it. There the curve from 0 to 1 had reached 0.5.
            EXPECT_DOUBLE_EQ(loudness->GetEnvelopeValue(1500), 0.5) << "points stay with their time";
        }
    }
}

// Listeners put a dragged edge back where it was, in any of the ways that they have.
TEST_F(Editing, CurvesLoseNothingWhenAnEdgeSnapsBack)
{
    // The curve goes 0, 1, 0, 1 with corners at 200 and 1800. A drag of the end to 2000 cuts off
    // the later corner for the time being, so putting back the clip's times alone would not bring
    // it back.
    TKIVEnvelope3* const loudness = clip->AddEnvelope(etPolyline, 0, 1);
    loudness->AddPoint(200, 1);
    loudness->AddPoint(1800, 0);
    loudness->SetVisible(false);
    auto const values = [&] {
        std::vector<double> values;
        // Steps of 100 hit both corners as well as both ends, so a lost or moved point shows up in
        // the values.
        for (double time = 0; time <= 2000; time += 100)
            values.push_back(loudness->GetEnvelopeValue(time));
        return values;
    };
    auto const before = values();
    // One way is to answer the last question with the old times, before the edit is over.
    auto const at_the_end = [](auto, auto kind, auto, auto, double& start, double& end, auto&, auto&) {
        if (kind == scFinish)
            start = 1000, end = 3000;
    };
    // The other way is to call SetPos from inside the notice of the change, so the clip is moved
    // again while the timeline is still telling of the first move.
    auto const when_told = [&](auto...) { clip->SetPos(1000, 3000); };
    for (bool by_finish : {true, false}) {
        // Both listeners are cleared first, so that a round tests one way alone.
        timeline->OnSelectionChangeing = nullptr;
        timeline->OnSelectionChange = nullptr;
        if (by_finish)
            timeline->OnSelectionChangeing = at_the_end;
        else
            timeline->OnSelectionChange = when_told;
        // Both edges are dragged inwards and outwards: cutting must not lose points, and
        // lengthening must not leave extra ones that change the values.
        for (auto [from, to] : {std::pair(2990, 2000), {1010, 2000}, {1010, 500}, {2990, 3500}}) {
            Pause();
            person.Drag(At(from, track), At(to, track));
            EXPECT_THAT(Times(clip), ElementsAre(1000, 3000));
            EXPECT_THAT(values(), testing::Pointwise(testing::DoubleNear(1e-9), before)) << from << " to " << to;
        }
    }
}

TEST_F(Editing, ListenersShortenTheFadesWithTheClip)
{
    // The two fades of 1000 fill the clip completely, so the end could not move inwards unless the
    // fades became shorter in the same step.
    clip->SetTimes({1000, 3000, 1000, 1000});
    timeline->OnSelectionChangeing = [](auto, auto kind, auto, auto, auto&, double& end, double& fade_in,
                                         double& fade_out) {
        // The new end leaves a length of 1000, less than the old fades together. It fits with the
        // new ones, 300 + 300, so the times have to be judged as a set and not one after the
        // other.
        if (kind == scEnd) {
            end = 2000;
            fade_in = fade_out = 300;
        }
    };
    person.Drag(At(2990, track), At(2500, track));
    EXPECT_EQ(clip->GetTimes(), (TKIVSelection3::Times{1000, 2000, 300, 300}));
}

TEST_F(Editing, LinkedFadesAreDraggedTogether)
{
    clip->LinkedFades = true;
    clip->SetFadeIn(300);
    // The handle of the fade in is taken 2 pixels behind its end at 1300. At 1600 the pointer is
    // 600 units from the clip's start, which becomes the length of both fades.
    person.Drag(At(1320, track), At(1600, track));
    EXPECT_EQ(clip->GetTimes(), (TKIVSelection3::Times{1000, 3000, 600, 600}));
    // The pointer asks for a fade out of 1900 units. Two equal fades have room for half of the
    // clip's 2000 each, so both stop at 1000.
    person.Drag(At(2380, track), At(1100, track));
    EXPECT_EQ(clip->GetTimes(), (TKIVSelection3::Times{1000, 3000, 1000, 1000})) << "until they meet";
}

TEST_F(Editing, FadesKeepTheirLengthsWhenAnEdgeMoves)
{
    // The fades differ when they get linked. Trimming the end has to leave them at 200 and 400 and
    // not make them equal, as dragging a fade would.
    clip->SetTimes({1000, 3000, 200, 400});
    clip->LinkedFades = true;
    person.Drag(At(2990, track), At(2500, track));
    EXPECT_EQ(clip->GetTimes(), (TKIVSelection3::Times{1000, 2500, 200, 400}));
}

TEST_F(Editing, FadesNeverOverlap)
{
    clip->SetFadeOut(500);
    clip->SetFadeIn(300);
    WriteDown();
    person.Drag(At(1320, track), At(1800, track));
    EXPECT_NEAR(clip->FadeIn(), 800, 30);
    // Unlike the drag of an edge, a drag of a fade has its last question before the notice of the
    // change.
    EXPECT_EQ(heard, "?0 ?3 ?3 ?3 ?5 !3 ");
    person.Drag(At(1820, track), At(2900, track));
    // The pointer asks for 1900, but the fade out keeps its 500 of the 2000 units, which leaves
    // 1500.
    EXPECT_DOUBLE_EQ(clip->FadeIn(), 1500);
    // The fades now add up to the clip's whole length, 1500 + 500, so the end cannot move inwards
    // at all.
    person.Drag(At(2990, track), At(1200, track));
    EXPECT_THAT(Times(clip), ElementsAre(1000, 3000)) << "a clip is as long as its fades at least";
}

TEST_F(Editing, ChangesCurves)
{
    TKIVEnvelope3* const loudness = clip->AddEnvelope(etPolyline, 0.5, 0.5);
    std::string told;
    // The listeners for added, changed and deleted points differ in their sign alone. Each writes
    // the sign and the index of the point, so the string holds both the order and the points
    // concerned.
    auto const tell = [&](const char* what) {
        return [&told, what](auto, auto, auto, auto, int index) { told += what + std::to_string(index) + " "; };
    };
    timeline->OnAddEnvelopePoint = tell("+");
    timeline->OnChangeEnvelopePoint = tell("~");
    timeline->OnDeleteEnvelopePoint = tell("-");
    TPoint const middle = At(2000, track);

    // With Ctrl held, a press on the curve adds a point there and the same drag moves it on: 20
    // pixels take it from 1000 to 1200 units behind the clip's start.
    person.holding = ssCtrl;
    person.Drag(middle, middle + TPoint{20, 10});
    person.holding = {};
    EXPECT_EQ(loudness->GetCount(), 3);
    EXPECT_NEAR(loudness->GetValueX(1), 1200, 10);
    EXPECT_LT(loudness->GetValueY(1), 0.4);
    // The curve now falls towards the new point, so 50 pixels left of the middle it lies about 4
    // pixels lower, where this press takes the segment. Both ends of the segment are raised
    // together until the first one reaches the top.
    person.Drag(middle + TPoint{-50, 4}, middle + TPoint{-50, -300});
    EXPECT_DOUBLE_EQ(loudness->GetValueY(0), 1) << "a segment stops at the top";
    EXPECT_EQ(std::exchange(told, {}), "+1 ~1 ~0 ~1 ");

    // The 60 pixels are more than the height of the track. Pulled out of it, the inner point is
    // deleted, whereas the first point, dragged likewise, stays at time 0 and just takes the level
    // of the lower border.
    person.Drag(Place(*loudness, 1), Place(*loudness, 1) + TPoint{0, -60});
    person.Drag(Place(*loudness, 0), Place(*loudness, 0) + TPoint{60, 60});
    EXPECT_EQ(told, "-1 ~0 ") << "only the ends stay, whatever is done to them";
    EXPECT_DOUBLE_EQ(loudness->GetValueX(0), 0);
    EXPECT_DOUBLE_EQ(loudness->GetValueY(0), 0);
}

// An album of five minutes, all of it in view: a fade of a second is 3 pixels wide.
TEST_F(Editing, ClipsThatFadeQuicklyCanBeChanged)
{
    ruler->SetMaxPos(300'000);
    ruler->ZoomFull();
    TKIVSelection3* const jingle = AddClip(track, 150'000, 153'000);
    TKIVSelection3* const song = AddClip(track, 153'000, 300'000);
    clip->SetPos(0, 150'000);
    for (TKIVSelection3* faded : {clip, jingle, song}) {
        // The fading is done by the curves here: up in the first 1000 units, level at 1, and down
        // in the last 1000.
        faded->SetFadeEnabled(false);
        TKIVEnvelope3* const loudness = faded->AddEnvelope(etPolyline, 0, 0);
        loudness->AddPoint(1000, 1);
        loudness->AddPoint(faded->Length() - 1000, 1);
    }
    // The last pixel of the clip, 6 pixels above its middle. The falling end of the curve is
    // within 3 pixels of this place, yet the press has to take the clip's edge.
    TPoint const end = At(150'000, track) - TPoint{1, 6};
    person.Drag(end, end - TPoint{30, 0});
    // At 900 pixels for 300'000 units, 30 pixels are 10'000 units. The tolerance is about 3
    // pixels.
    EXPECT_NEAR(clip->EndPos(), 140'000, 1000);
    EXPECT_EQ(clip->GetEnvelope(0)->GetValueY(2), 1) << "the curve stays as it was";

    // The jingle is 9 pixels wide, and this is 3 pixels behind its start. A press there must still
    // move the whole clip and not trim it: 15 pixels are 5000 units, into the room that the first
    // drag has made.
    TPoint const behind_the_fade = At(151'000, track);
    person.Drag(behind_the_fade, behind_the_fade - TPoint{15, 0});
    EXPECT_THAT(Times(jingle), ElementsAre(145'000, 148'000));
}

TEST_F(Editing, APointOnTheUprightPartOfAStepLeavesTheLevelsBesideIt)
{
    // Two pixels to the left, exactly on and two pixels to the right of the step. In the first and
    // the last case the pointer's own time is 20 units off, which must not become the time of the
    // new point.
    for (int beside : {-2, 0, 2}) {
        for (bool by_double_click : {true, false}) {
            clip->ClearEnvelope();
            TKIVEnvelope3* const loudness = clip->AddEnvelope(etPolyline, 1, 0);
            loudness->AddPoint(1000, 0);
            // Two points at one time make the step. The one added later goes in front, so the
            // curve stays at 1 up to 1000 and at 0 from there.
            loudness->AddPoint(1000, 1);
            TPoint const upright = At(2000, track) + TPoint{beside, 0};
            Pause();
            if (by_double_click) {
                person.DoubleClick(upright);
            } else {
                person.holding = ssCtrl;
                // The drag goes 200 units to the right, but the new point lies between two points
                // at 1000 and has to stay there.
                person.Drag(upright, upright + TPoint{20, 5});
                person.holding = {};
            }
            ASSERT_EQ(loudness->GetCount(), 5);
            EXPECT_NEAR(loudness->GetValueY(2), 0.5, 0.2);
            // One unit before and behind the step the levels are still exactly 1 and 0. A new
            // point at another time than 1000 would make a slope of it.
            EXPECT_EQ(loudness->GetEnvelopeValue(999), 1) << beside;
            EXPECT_EQ(loudness->GetEnvelopeValue(1001), 0) << beside;
        }
    }
}

TEST_F(Editing, SnapsToClipsAndMarkers)
{
    timeline->AlignInterval = 5;
    AddClip(other, 4000, 5000);
    // The clip would come to 1970..3970. Its end is 3 pixels from the start of the clip on the
    // other track, so it moves on by 30 units as a whole and keeps its length.
    person.Drag(At(2000, track), At(2970, track));
    EXPECT_THAT(Times(clip), ElementsAre(2000, 4000));
    ruler->Markers.AddMarker(6000);
    // An edge snaps as well: it is released 3 pixels behind the marker at 6000 and goes back to
    // it.
    person.Drag(At(3990, track), At(6030, track));
    EXPECT_THAT(Times(clip), ElementsAre(2000, 6000));
}

TEST_F(Editing, ClipsAreShovedOnByPixels)
{
    TKIVLine3* const line = timeline->AddLine();
    struct {
        // Pixels, header included: 350 and 400 stand for 2500 and 3000. In the first case the clip
        // at 2000..3000 has to move to 3000, which pushes the next one to 4000..5000. With the
        // right limit at 550, or 4500, there is no room for that.
        int left, right;
        bool to_right;
        int min, max;
        std::vector<double> starts; // of the moved clip and the others; none when there is no room
    } const cases[] = {
        {350, 400, true, 100, 1000, {2500, 3000, 4000, 6000}}, // the first is in the way and moves the second
        {350, 400, false, 100, 1000, {2500, 1500, 3000, 6000}},
        {350, 400, true, 100, 550, {}},
        {350, 400, false, 260, 1000, {}},
        {80, 130, true, 100, 1000, {0, 2000, 3000, 6000}}, // held in the range
        {580, 760, true, 100, 1000, {4800, 2000, 3000, 6600}},
    };
    for (auto& c : cases) {
        line->ClearSelections();
        std::vector<TKIVSelection3*> clips;
        for (auto [start, end] : {std::pair(500, 1000), {2000, 3000}, {3000, 4000}, {6000, 6500}})
            clips.push_back(AddClip(line, start, end));
        auto const starts = [&] {
            std::vector<double> all;
            std::ranges::transform(clips, std::back_inserter(all), &TKIVSelection3::StartPos);
            return all;
        };
        auto const before = starts();
        bool const fits = !c.starts.empty();
        // The first call just tries and must leave the clips alone; the second one moves them and
        // must give the same answer. Without room it changes nothing either.
        EXPECT_EQ(line->MoveSelection(c.left, c.right, true, c.to_right, *clips[0], c.min, c.max), fits) << c.left;
        EXPECT_EQ(starts(), before) << c.left;
        EXPECT_EQ(line->MoveSelection(c.left, c.right, false, c.to_right, *clips[0], c.min, c.max), fits) << c.left;
        EXPECT_EQ(starts(), fits ? c.starts : before) << c.left;
    }
}

TEST_F(Editing, TheLastClipMayGetLongerThanTheRuler)
{
    AddClip(track, 8000, 9000);
    // The view is now 2000 units wide, so 9100 lies at about pixel 1045, to the right of the
    // timeline, whose width is 1000.
    ruler->SetViewRange(7000, 9000);
    person.MoveTo(At(8998, track));
    person.Press();
    person.MoveTo(At(9100, track));
    person.Release();
    EXPECT_GT(track->GetSelection(1)->EndPos(), 9050);
}

TEST_F(Editing, AClipDroppedOnAGroupStays)
{
    TKIVLineGroup3* const group = timeline->AddGroup();
    person.Drag(At(2000, track), At(4000, group));
    EXPECT_EQ(clip->Line(), track);
    EXPECT_THAT(Times(clip), ElementsAre(1000, 3000));
}

TEST_F(Editing, RefusedEditsDoNothing)
{
    // The presses take the start, the middle and the end of the clip in turn, so trimming as well
    // as moving has to respect the refusal.
    timeline->OnTryChangeCursor = [](auto, auto, auto, bool& accept) { accept = false; };
    for (double from : {1000.0, 2000.0, 2990.0})
        person.Drag(At(from, track), At(from + 500, track));
    EXPECT_EQ(timeline->GetSelectSelection(), clip) << "but they may select";
    timeline->OnTryChangeCursor = {};
    timeline->OnStartSelDrag = [](auto, auto, auto, bool& accept) { accept = false; };
    person.Drag(At(2000, track), At(2500, track));
    timeline->BeginUpdate();
    person.Drag(At(2990, track), At(2500, track));
    timeline->EndUpdate();
    EXPECT_THAT(Times(clip), ElementsAre(1000, 3000));
}

TEST_F(Editing, AnEditThatIsCutShortChangesNothing)
{
    // The drag is taken apart into its steps, so that something can happen between the press and
    // the release.
    person.MoveTo(At(2000, track));
    person.Press();
    person.MoveTo(At(4000, track));
    timeline->SetEnabled(false);
    person.Release();
    EXPECT_THAT(Times(clip), ElementsAre(1000, 3000));

    timeline->SetEnabled(true);
    Pause();
    person.MoveTo(At(2000, track));
    person.Press();
    person.MoveTo(At(4000, track));
    timeline->BeginMoveCursor(); // the album is played meanwhile
    person.Release();
    timeline->EndMoveCursor();
    EXPECT_THAT(Times(clip), ElementsAre(1000, 3000));
}

TEST_F(Editing, APressIsNoDragUntilThePointerMoves)
{
    int drags = 0;
    timeline->OnStartSelDrag = [&](auto...) { drags++; };
    // These values lie between two pixels' times. If a press without movement counted as a drag,
    // the cursor or the marker would go to the time of its pixel, 4000 or 6000, and the checks
    // would notice.
    ruler->SetSelectPos(4004);
    ruler->Markers.AddMarker(6004);
    for (TPoint place : {At(2000, track), At(4004), At(6004)}) {
        person.MoveTo(place);
        person.Press();
        person.MoveTo(place);
        person.Release();
    }
    EXPECT_EQ(drags, 0);
    EXPECT_EQ(ruler->SelectPos(), 4004);
    EXPECT_EQ(ruler->Markers[0]->Value(), 6004);
}

TEST_F(Editing, ChangesHeightsAndTheHeaderColumn)
{
    timeline->HeadStyle = lhtMouse;
    // The last row of pixels of the first track, which is 50 high. The height follows the
    // pointer's place in the track: 49 + 30 gives 79.
    int const edge = timeline->Area().Top() + 49;
    std::vector<int> told;
    // The release writes a 0 and the resizing writes the height, so the list shows which came
    // first.
    timeline->OnMouseUp = [&](auto...) { told.push_back(0); };
    timeline->OnLineResize = [&](auto, auto, int height) { told.push_back(height); };
    person.Drag(TPoint{40, edge}, TPoint{40, edge + 30});
    EXPECT_EQ(track->Height(), 79);
    EXPECT_THAT(told, ElementsAre(0, 79)) << "once, after the release";
    EXPECT_EQ(timeline->ActiveRow(), nullptr);
    person.Drag(TPoint{40, edge + 29}, TPoint{40, 30});
    EXPECT_EQ(track->Height(), 50) << "not below the timeline's";
    person.Drag(TPoint{98, 40}, TPoint{150, 40});
    EXPECT_EQ(timeline->HeadWidth, 150);
    EXPECT_EQ(ruler->Left(), 150);
    // The window becomes wider than the timeline, so the pointer can go beyond the timeline's
    // right border while it drags the header's edge.
    form->SetBounds(0, 0, 1200, 325);
    person.Drag(TPoint{148, 40}, TPoint{1100, 40});
    // However far the edge was pulled, it must end within the timeline, here where pixel 998 still
    // takes hold of it.
    person.Drag(TPoint{998, 40}, TPoint{150, 40});
    EXPECT_EQ(timeline->HeadWidth, 150) << "also from the window's edge it can be fetched back";
}

TEST_F(Editing, DraggedClipsScrollTheRows)
{
    // Ten tracks of 50 pixels do not fit under the ruler, so the last one can be reached by
    // scrolling alone.
    for (int i = 0; i < 8; i++)
        timeline->AddLine();
    person.MoveTo(At(2000, track));
    person.Press();
    person.MoveTo(TPoint{At(2000).x, 324});
    form->SetBounds(0, 0, 1000, 400); // room to leave the timeline at its lower edge
    person.MoveTo(TPoint{At(2000).x, 350});
    // The pointer rests below the timeline while the time passes, and the rows scroll on without
    // further movement until the last track is under it.
    Clock::Main().Advance(5000);
    person.Release();
    EXPECT_EQ(clip->Line(), timeline->GetLines(9));
    EXPECT_LT(track->DrawRect().top, 0);
    person.TurnWheel(At(2000, clip->Line()), 30);
    EXPECT_EQ(track->DrawRect().top, 0);
}

TEST_F(Editing, ATrackThatDoesNotScrollCoversTheNext)
{
    for (int i = 0; i < 8; i++)
        timeline->AddLine();
    timeline->ShowVScrol = svHide;
    timeline->SetFixedLines(1);
    // The second track would begin at 50 and now begins at -10, behind the fixed first one. A
    // place on the first track thus lies on two rows, and the first has to win for finding, moving
    // and dropping.
    timeline->ScrollRows(60);
    TPoint const beside = At(5000, track);
    EXPECT_EQ(timeline->GetObjectByCoordinate(beside.x, beside.y), track);

    person.MoveTo(At(2000, track));
    person.Press();
    Clock::Main().Advance(110);
    person.Release();
    EXPECT_EQ(other->DrawRect().top, -10) << "a click does not scroll";
    Pause();
    person.Drag(At(2000, track), At(2500, track));
    EXPECT_EQ(clip->Line(), track);
    EXPECT_THAT(Times(clip), ElementsAre(1500, 3500));
    TKIVSelection3* const dropped = AddClip(timeline->GetLines(4), 5000, 6000);
    person.Drag(At(5500, dropped->Line()), beside + TPoint{50, 0});
    EXPECT_EQ(dropped->Line(), track);
}

TEST_F(Editing, SelectsTracksAndTheirClips)
{
    std::string selected;
    track->SetCaption("track");
    other->SetCaption("other");
    clip->SetCaption("clip");
    timeline->OnSelectItem = [&](auto, TKIVDrawItem3* item) { selected += (item ? item->Caption() : "none") + " "; };
    person.Click(At(2000, track));
    person.Click(TPoint{20, At(0, other).y});
    person.Click(TPoint{20, At(0, track).y});
    // The header of the first track selects the track and then the clip that was selected on it
    // before; the other track has no such clip.
    EXPECT_EQ(selected, "track clip other track clip ");
    timeline->MoveOnlySelectedObject = true;
    person.Click(TPoint{20, At(0, other).y});
    EXPECT_EQ(timeline->GetActivedLine(), track);
}

TEST_F(Editing, TakesClipsFromOutside)
{
    TKIVDragDrop3 drop;
    drop.place = At(1500, track);
    drop.length = 1000;
    drop.proposed.line = other;
    EXPECT_TRUE(timeline->CheckDragSelection(drop));
    EXPECT_EQ(drop.found.line, track);
    // A start of 1000 would have the pointer at the middle of the new clip, as on the proposed
    // track. Here 1000..2000 is taken by the clip, and the room in front of it is 0..1000.
    EXPECT_EQ(drop.found.start, 0) << "in front of the clip that is in the way";
    EXPECT_EQ(drop.proposed.start, 1000);
    // Now the proposed track is full, so the proposal is withdrawn.
    AddClip(other, 0, 9000);
    EXPECT_FALSE(timeline->CheckDragSelection(drop));
    EXPECT_EQ(drop.proposed.line, nullptr);
    for (TPoint beside : {TPoint{At(1500).x, 300}, TPoint{20, At(0, track).y}}) {
        drop.place = beside;
        timeline->CheckDragSelection(drop);
        EXPECT_EQ(drop.found.line, nullptr) << "neither below the tracks nor on their headers";
    }

    std::vector<TRect> drawn;
    timeline->OnDropRectDraw = [&](auto, auto&, const TRect& rect, bool&) { drawn.push_back(rect); };
    timeline->DrawDropRect(track, 4000, 5000);
    form->Compose();
    // The times 4000 and 5000 are the pixels 500 and 600; above and below, a little of the track's
    // 50 pixels stays free.
    EXPECT_THAT(drawn, ElementsAre(TRect{500, 2, 600, 47}));
    timeline->DrawDropRect(nullptr, 0, 0);
    // The picture is composed again without a drop rectangle, so the listener must not be called a
    // second time.
    form->Compose();
    EXPECT_EQ(drawn.size(), 1u);
}

TEST_F(Editing, ItemsHaveHints)
{
    track->Hint = "track";
    clip->Hint = "clip";
    ruler->Markers.AddMarker(2000)->Hint = "marker";
    // Rests the pointer at the place for as long as a hint waits, then looks among the forms for a
    // visible tip. An empty string means that none is shown.
    auto const hint_at = [&](TPoint place) -> std::string {
        person.MoveTo(place);
        Clock::Main().Advance(Application().HintPause);
        for (TForm* shown : Screen().Forms())
            if (shown->Kind() == fkTip && shown->Visible())
                return shown->Caption;
        return "";
    };
    EXPECT_EQ(hint_at(At(2000, track)), "clip");
    EXPECT_EQ(hint_at(At(5000, track)), "track");
    EXPECT_EQ(hint_at(At(5000, other)), "");
    EXPECT_EQ(hint_at(At(2000)), "marker");
    EXPECT_EQ(hint_at(At(3000)), "");
    // The form would show hints, but the timeline's own setting decides.
    form->ShowHint = true;
    timeline->ShowHint = false;
    EXPECT_EQ(hint_at(At(2000, track)), "");
}

}
}
