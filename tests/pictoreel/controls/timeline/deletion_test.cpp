/*
 * Replays one fixed series of mouse actions on a timeline again and again, and in each run a
 * listener deletes something in the middle of one event. The runs go through each kind of victim
 * and each event in turn. A run passes when nothing crashes and no event hands over a clip that
 * has left its track. All listeners share one counter, which picks the fatal event and also tells
 * the outer loop when to stop.
 */
#include "desk.h"

#include <functional>

namespace pictoreel {
namespace {

// Everything a person can do, each event once the one in which a listener deletes something.
class Deletion : public testing::Test {
protected:
    // The order is that of the test's loop, and Victims is their number, so a new kind belongs
    // before it.
    enum Victim { Clip, TakenClip, Curve, Track, Rows, Ruler, Timeline, Victims };

    static constexpr int kDrawn = 10; // events of the first picture

    // The number of events that came.
    int Use(Victim victim, int fatal_event)
    {
        auto* const form = new TForm(nullptr);
        form->SetBounds(0, 0, 500, 170);
        // The handles are tested before use in the listener, as the object may have gone with
        // another one or by itself.
        Ref<TKIVScaleSlider3> const ruler = new TKIVScaleSlider3(form);
        Ref<TKIVTimeLine3> const timeline = new TKIVTimeLine3(form);
        timeline->SetParent(form);
        timeline->SetBounds(0, 0, 500, 170);
        timeline->MoveOnlySelectedObject = false;
        timeline->SetScale(ruler);
        Ref<TKIVLine3> const track = timeline->AddLine(timeline->AddGroup());
        timeline->AddLine();
        track->AddSelection()->SetPos(0, 500);
        Ref<TKIVSelection3> const clip = track->AddSelection();
        clip->SetPos(1000, 5000);
        clip->SetFadeIn(1000);
        clip->AddEnvelope(etPolyline, 0.2, 0.2);

        // Keeps a clip that was taken out alive but without a track, to show whether the timeline
        // still works with it.
        std::unique_ptr<TKIVSelection3> taken;
        int events = 0;
        // Checks just clip arguments: one must be set and lie on a track. Other types pass.
        auto const there = [&](auto& argument) {
            if constexpr (std::is_same_v<std::decay_t<decltype(argument)>, TKIVSelection3*>)
                return argument && argument->Line();
            else
                return true;
        };
        // Takes any arguments, so the same listener fits events of every signature.
        auto const strike = [&](auto&&... arguments) {
            EXPECT_TRUE((there(arguments) && ...)) << "a clip that has gone, " << victim << " in " << fatal_event;
            // The count goes on after the fatal event, so the result also covers what the
            // remaining actions cause.
            if (events++ != fatal_event)
                return;
            if (victim == Clip && clip && clip->Line())
                clip->Line()->DeleteSelection(clip->Index());
            else if (victim == TakenClip && clip && clip->Line())
                taken = clip->Line()->TakeSelection(clip->Index());
            else if (victim == Curve && clip)
                clip->ClearEnvelope();
            else if (victim == Track && track)
                timeline->DeleteLine(track);
            else if (victim == Rows && timeline)
                timeline->Clear();
            else if (victim == Ruler)
                delete static_cast<TKIVScaleSlider3*>(ruler);
            else if (victim == Timeline)
                delete static_cast<TKIVTimeLine3*>(timeline);
        };
        timeline->OnSelectionChangeing = strike;
        timeline->OnSelectionChange = strike;
        timeline->OnStartSelDrag = strike;
        timeline->OnMoveSelDrag = strike;
        timeline->OnEndSelDrag = strike;
        timeline->OnStartLineDrag = strike;
        timeline->OnMoveLineDrag = strike;
        timeline->OnEndLineDrag = strike;
        timeline->OnLineResizeing = strike;
        timeline->OnLineResize = strike;
        timeline->OnGroupExpanding = strike;
        timeline->OnGroupExpand = strike;
        timeline->OnAddEnvelopePoint = strike;
        timeline->OnChangeEnvelopePoint = strike;
        timeline->OnDeleteEnvelopePoint = strike;
        timeline->OnSelectItem = strike;
        timeline->OnTryChangeCursor = strike;
        timeline->OnMouseDown = strike;
        timeline->OnMouseUp = strike;
        timeline->OnMouseMove = strike;
        // Drawing is heard only while the fatal event is among the first ten. Later runs count
        // without it, so that redraws do not multiply the runs.
        if (fatal_event < kDrawn) {
            timeline->OnBeginDraw = strike;
            timeline->OnEndDraw = strike;
        }
        timeline->OnDragRectDraw = strike;
        ruler->OnPosChanging = strike;
        ruler->OnPosChange = strike;
        ruler->OnViewRangeChange = strike;
        form->Show();
        // Lets the first picture be drawn before the pointer does anything.
        Application().ProcessMessages();

        // The tracks begin at pixel 81 and 419 pixels show 9000 ms, so 3000 ms lies at 81 + 139 =
        // 220.
        auto const x = [](int time) { return 81 + time * 419 / 9000; };
        Person person;
        // The clip moves from 1000–5000 to 1500–5500. That is why its end is then taken at 5500
        // and its fade of 1000 ms at 2500. Once the victim is gone the same actions go on, over
        // whatever is left.
        person.Drag(TPoint{x(3000), 60}, TPoint{x(3500), 60}); // the clip
        person.Drag(TPoint{x(5500) - 1, 60}, TPoint{x(4000), 60}); // its end
        person.Drag(TPoint{x(2500) + 2, 60}, TPoint{x(2000), 60}); // its fade
        person.DoubleClick(TPoint{x(2500), 93}); // the curve: a new point, and a segment
        person.Drag(TPoint{x(3000), 93}, TPoint{x(3000), 60});
        for (int i = 0; i < 2; i++)
            person.Click(TPoint{9, 35}); // the group's button
        person.Drag(TPoint{20, 70}, TPoint{20, 130}); // the track
        person.Drag(TPoint{40, 103}, TPoint{40, 120}); // its height
        person.Drag(TPoint{x(0) + 1, 10}, TPoint{x(2000), 10}); // the cursor
        person.Drag(TPoint{x(4000), 10}, TPoint{x(3000), 10}); // the scale
        // The clip that was taken out is released first, while the form may still be there, and
        // then the form with what it owns.
        taken.reset();
        delete form;
        FreeDeletedComponents();
        return events;
    }

    HeadlessHost& host = HeadlessHost::Install();
};

TEST_F(Deletion, IsSafeInEveryEvent)
{
    // Ends at the first event number that a run no longer reaches: with 40 events, number 39 is
    // still fatal, and number 40 gives 40 > 40 and stops.
    for (int victim = 0; victim < Victims; victim++)
        for (int event = 0; Use(static_cast<Victim>(victim), event) > event;)
            event++;
}

}
}
