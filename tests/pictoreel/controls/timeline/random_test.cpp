/*
 * Does random things to a filled timeline and checks after each of them what has to hold in any
 * state. The constructor draws the options and the clips from the seed, then the test takes turns
 * between Act, which plays the person, and Check, which goes through the tracks, the ruler and the
 * picture. Both share the map of lengths: a listener updates it when an edge is dragged, and a
 * clip whose length changes in another way is found out by the check.
 */
#include "desk.h"

#include <random>

namespace pictoreel {
namespace {

// A person who drags whatever is there, and what must hold whatever it was.
class RandomEdits : public TimelineDesk, public testing::WithParamInterface<int> {
protected:
    // The seed is the test's parameter, and options, clips and actions all come from this one
    // generator, so an additional draw anywhere changes what follows.
    RandomEdits() : random(GetParam())
    {
        form->SetBounds(0, 0, 400, 220);
        timeline->SetBounds(0, 0, 400, 220);
        timeline->HeadWidth = 60;
        timeline->SetLineHeight(30);
        timeline->HeadStyle = lhtMouse;
        timeline->ButtonCount = 0;
        timeline->Superposition = static_cast<TKIVTLSuperposition>(Number(4));
        timeline->AlignInterval = Chance(2) ? Number(8) : 0;
        timeline->AlignToCursor = Chance(2);
        timeline->DrawMoveRectIfSelectChange = Chance(2);
        timeline->ReindexSelection = Chance(2);
        TKIVLineGroup3* const group = timeline->AddGroup();
        for (int i = 0; i < 5; i++)
            FillTrack(*timeline->AddLine(i < 2 ? group : nullptr));
        ruler->Markers.AddMarker(4000)->SetFullDraw(true);
        // Moving a clip or changing its fades must not change its length, so just the two kinds
        // for the edges write a new one down.
        timeline->OnSelectionChange = [this](auto, auto kind, auto, auto* clip, auto...) {
            if (kind == scStart || kind == scEnd)
                lengths[clip] = clip->Length();
        };
    }

    void FillTrack(TKIVLine3& track)
    {
        // The gap to the next clip is 0 to 1499 units, so clips may touch. The body sets start to
        // the end of its clip before the loop adds the gap.
        for (double start = Number(1000); start < 8000; start += Number(1500)) {
            // Lengths go from 300 to 2299, and about a third get a fraction, so that ends also lie
            // between whole units.
            TKIVSelection3* const clip = AddClip(&track, start, start + 300 + Number(2000) + (Chance(3) ? 0.3 : 0));
            start = clip->EndPos();
            // Each fade is below 150, so two of them fit into the shortest clip of 300.
            clip->SetFadeIn(Number(150));
            clip->SetFadeOut(Number(150));
            // Fades are linked where they are equal from the beginning, since CheckClip expects
            // linked fades to be equal.
            clip->LinkedFades = clip->FadeIn() == clip->FadeOut();
            if (Chance(3))
                clip->AddEnvelope(static_cast<TKIVTLEnvelopeType>(Number(4)), 0.5, 0.5);
            lengths[clip] = clip->Length();
        }
    }

    // The distribution includes both of its limits, hence the 1 less: Number(4) gives 0 to 3. The
    // argument has to be at least 1.
    int Number(int below) { return std::uniform_int_distribution(0, below - 1)(random); }
    bool Chance(int one_in) { return Number(one_in) == 0; }
    TPoint Place() { return {Number(400), Number(220)}; }

    void Act()
    {
        person.holding = Chance(4) ? TShiftState{ssCtrl} : TShiftState{};
        // Eight of the twelve numbers have no case of their own and lead to a press with the
        // mouse, so two thirds of the actions are clicks or drags.
        switch (Number(12)) {
        case 0:
            return person.TurnWheel(Place(), Number(7) - 3);
        case 1:
            return person.DoubleClick(Place());
        case 2:
            // The two ends of the view come in either order and may even be equal; Check still
            // expects a start before the end.
            return Chance(2) ? timeline->ZoomFull() : ruler->SetViewRange(Number(9000), Number(9000));
        case 3:
            return timeline->SetFixedLines(Number(3));
        default:
            Pause();
            person.MoveTo(Place());
            person.Press();
            // Up to three moves. With none the press is a click.
            for (int steps = Number(4); steps > 0; steps--)
                person.MoveTo(Place());
            // One press in ten is cut short by disabling the timeline. Otherwise a picture is
            // sometimes composed in the middle of the drag, so that what is drawn meanwhile has to
            // be cleared away later.
            if (Chance(10))
                timeline->SetEnabled(false);
            else if (Chance(4))
                form->Compose();
            // Lets up to 99 milliseconds pass with the button held, for whatever the timeline does
            // by the clock.
            Clock::Main().Advance(Number(100));
            person.Release();
            timeline->SetEnabled(true);
        }
    }

    void Check()
    {
        constexpr double kRounding = 1e-6;
        size_t clips = 0;
        for (int i = 0; i < timeline->GetLineCount(); i++) {
            TKIVLine3 const& line = *timeline->GetLines(i);
            auto on_track = line.Selections();
            clips += on_track.size();
            if (TKIVLineGroup3* const group = line.Group()) {
                EXPECT_EQ(group->GetLine(timeline->IndexInGroup(line)), &line);
            }
            // The order is checked as the track gives it. Without this option it is free, so the
            // clips are sorted before the walk below compares neighbours.
            if (timeline->ReindexSelection) {
                EXPECT_TRUE(std::ranges::is_sorted(on_track, {}, &TKIVSelection3::StartPos));
            }
            std::ranges::sort(on_track, {}, &TKIVSelection3::StartPos);
            // The end of the clip before. Where clips may overlap it stays at 0, and the
            // comparison then just asks that no clip starts before the ruler.
            double free = 0;
            for (TKIVSelection3* clip : on_track) {
                CheckClip(*clip);
                EXPECT_GE(clip->StartPos(), free - kRounding);
                if (timeline->Superposition != spInsertIn)
                    free = clip->EndPos();
            }
        }
        // The map has had an entry for each clip since the tracks were filled, so a clip that was
        // lost or is on two tracks changes the sum.
        EXPECT_EQ(clips, lengths.size());
        if (TKIVSelection3* const selected = timeline->GetSelectSelection()) {
            EXPECT_EQ(selected->Line(), timeline->GetActivedLine());
        }
        EXPECT_LT(ruler->StartView(), ruler->EndView());
        EXPECT_GE(ruler->StartView(), 0);
        EXPECT_LE(ruler->EndView(), 9000);
        EXPECT_LE(timeline->HeadWidth, 400);
        EXPECT_GE(ruler->Markers[0]->Value(), 0);
        EXPECT_LE(ruler->Markers[0]->Value(), 9000);

        // The first picture comes from what the timeline thought it had to redraw, the second from
        // a complete redraw. A difference means that a change did not mark its place as outdated.
        TBitmap const shown = form->Compose();
        timeline->FullRedrawLines();
        timeline->Invalidate();
        EXPECT_TRUE(form->Compose() == shown) << "nothing old is left on the screen";
    }

    void CheckClip(const TKIVSelection3& clip)
    {
        EXPECT_NEAR(clip.Length(), lengths[&clip], 1e-6);
        EXPECT_GE(clip.FadeIn(), 0);
        EXPECT_GE(clip.FadeOut(), 0);
        EXPECT_LE(clip.FadeIn() + clip.FadeOut(), clip.Length() + 0.001);
        EXPECT_TRUE(!clip.LinkedFades || clip.FadeIn() == clip.FadeOut());
        for (int i = 0; i < clip.GetEnvelopeCount(); i++) {
            TKIVEnvelope3 const& curve = *clip.GetEnvelope(i);
            int const last = curve.GetCount() - 1;
            // A curve keeps at least its two ends, and these lie at the clip's start and end even
            // after trimming.
            EXPECT_GE(last, 1);
            EXPECT_EQ(curve.GetValueX(0), 0);
            EXPECT_NEAR(curve.GetValueX(last), clip.Length(), 1e-6);
            for (int point = 0; point <= last; point++) {
                // The first point is compared with itself. Equal times are allowed, as they make a
                // step.
                EXPECT_GE(curve.GetValueX(point), curve.GetValueX(std::max(point - 1, 0)));
                EXPECT_GE(curve.GetValueY(point), 0);
                EXPECT_LE(curve.GetValueY(point), 1);
            }
        }
    }

    std::mt19937 random;
    std::map<const TKIVSelection3*, double> lengths; // as the last edge that was dragged left them
};

TEST_P(RandomEdits, KeepTheClipsSound)
{
    // Stops at the first step that fails, as later steps would just repeat the damage.
    for (int step = 0; step < 100 && !HasFailure(); step++) {
        Act();
        Check();
    }
}

INSTANTIATE_TEST_SUITE_P(Seeds, RandomEdits, testing::Range(0, 10));

}
}
