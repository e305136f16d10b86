/*
 * Checks how a line of slides stays closed up when slides are trimmed, moved, cut or deleted. Show
 * builds a line from a list of lengths, a test edits it, and Shown writes the result as text in
 * which colours tell the slides apart. The tables follow this pattern and rebuild the line for
 * each case, except in the last test, where each edit starts from what the one before left. Other
 * tests look at effects, at texts and markers bound to the slides, and at the part of a file that
 * a clip uses.
 */
#include "files.h"
#include "text.h"

#include <gtest/gtest.h>

namespace TimeLineEditing {
namespace {

class Slides : public testing::Test {
protected:
    // Slides one after the other; a negative number is the transition to the one before.
    void Show(std::initializer_list<double> slides)
    {
        line.Reset();
        for (double duration : slides) {
            if (duration < 0) {
                // Moves the last slide back so that it overlaps its predecessor: {100, 100, -20}
                // gives 0-100 and 80-180.
                line.GetLastObject()->MoveBy(duration);
                continue;
            }
            // The number of slides so far serves as the colour, so slides are 0, 1, 2 in the order
            // they were made, and keep that number when they are moved or split.
            auto slide = std::make_unique<SourceLineObject>(ColorSource::Create(line.GetObjectCount()));
            slide->SetEnd(duration);
            line.AppendObject(std::move(slide));
        }
    }
    // "0:0-100 1:100-250", each slide under the colour it was made with.
    std::string Shown()
    {
        std::string text;
        for (auto* slide = line.GetFirstObject(); slide; slide = line.GetNextObject(slide)) {
            text += (text.empty() ? "" : " ") +
                std::to_string(static_cast<ColorSource*>(slide->GetSource())->GetColor()) + ":" +
                std::to_string(int(slide->GetBegin())) + "-" + std::to_string(int(slide->GetEnd()));
        }
        return text;
    }
    // Counts by the present place in the line, not by colour. The line must have a slide at that
    // index.
    SourceLineObject* Slide(int index)
    {
        SourceLineObject* slide = line.GetFirstObject();
        while (index-- > 0)
            slide = line.GetNextObject(slide);
        return slide;
    }

    // The order of these members matters: the library is constructed before the timeline and
    // destroyed after it, and the reference to the line can only be bound once the timeline
    // exists.
    fakes::Library library;
    TimeLine timeline;
    SourceLine& line = *timeline.GetSourceLine();
};

}

TEST_F(Slides, Ripple)
{
    // The edits run after Show, so Slide looks up the slides of the current case. In {100, 100,
    // -20, 100, -30} the middle slide needs 20 + 30 = 50, which is why trimming it to nothing
    // leaves 80-130. Removing 90 to 95 from a transition at 80-100 leaves 10 before and 5 after,
    // so the part before survives; removing 83 to 88 leaves 3 and 12, so the part after does.
    // InsertTime opens no gap and leaves the slides as they are.
    struct {
        std::initializer_list<double> slides;
        std::function<void()> edit;
        const char* expected;
    } const cases[] = {
        {{100, 100, 100}, [&] { Slide(0)->SetEnd(150); }, "0:0-150 1:150-250 2:250-350"},
        {{100, 100, 100}, [&] { Slide(1)->SetBegin(130); }, "0:0-100 1:100-170 2:170-270"},
        {{100, 100, 100}, [&] { Slide(0)->SetBegin(-50); }, "0:0-150 1:150-250 2:250-350"},
        {{100, 100, 100}, [&] { Slide(1)->Delete(); }, "0:0-100 2:100-200"},
        {{100, 100, 100}, [&] { line.RemoveTime(50, 100); }, "0:0-50 1:50-100 2:100-200"},
        {{100, 100, 100}, [&] { line.InsertTime(50, 100); }, "0:0-100 1:100-200 2:200-300"},
        // A slide cannot be shorter than its transitions.
        {{100, 100, -20, 100, -30}, [&] { Slide(1)->SetEnd(0); }, "0:0-100 1:80-130 2:100-200"},
        {{100, 100, -20, 100, -30}, [&] { Slide(1)->SetBegin(999); }, "0:0-100 1:80-130 2:100-200"},
        {{100, 100, -20, 100, -30}, [&] { Slide(1)->Delete(); }, "0:0-100 2:100-200"},
        // Cut inside a transition, both slides go on together on both sides.
        {{100, 100, -20}, [&] { line.SplitAt(90); }, "0:0-90 1:80-90 0:90-100 1:90-180"},
        // The longer half of a transition stays when its middle goes.
        {{100, 100, -20}, [&] { line.RemoveTime(90, 5); }, "0:0-90 1:80-90 1:90-175"},
        {{100, 100, -20}, [&] { line.RemoveTime(83, 5); }, "0:0-83 0:83-95 1:83-175"},
    };
    for (auto& c : cases) {
        Show(c.slides);
        std::string const before = Shown();
        c.edit();
        EXPECT_EQ(Shown(), c.expected) << before;
    }
}

TEST_F(Slides, AreDroppedBetweenOthers)
{
    // The half of the slide that the time falls into decides: over a slide at 200-300, 220 drops
    // in front of it and 280 behind it. A slide moved only a little stays in its place and may
    // overlap the one before, so going from 200 to 170 makes a transition of 30. Transitions
    // between slides that remain neighbours are kept, as in the last case, where 1 and 2 still
    // share 10.
    struct {
        std::initializer_list<double> slides;
        int slide;
        double time;
        const char* expected;
    } const cases[] = {
        {{100, 100, 100}, 0, 120, "1:0-100 0:100-200 2:200-300"}, // into its neighbour
        {{100, 100, 100}, 0, 220, "1:0-100 0:100-200 2:200-300"}, // first half of the last
        {{100, 100, 100}, 0, 280, "1:0-100 2:100-200 0:200-300"},
        {{100, 100, 100}, 0, 999, "1:0-100 2:100-200 0:200-300"},
        {{100, 100, 100}, 2, 20, "2:0-100 0:100-200 1:200-300"},
        {{100, 100, 100}, 2, 60, "0:0-100 2:100-200 1:200-300"},
        {{100, 100, 100}, 2, 170, "0:0-100 1:100-200 2:170-270"}, // a little back into the one before
        {{100, 100, -30}, 1, 90, "0:0-100 1:90-190"},
        {{100, 100, -30}, 1, 120, "0:0-100 1:100-200"}, // the transition goes
        {{100, 100, -30, 100, -10}, 0, 999, "1:0-100 2:90-190 0:190-290"},
    };
    for (auto& c : cases) {
        Show(c.slides);
        std::string const before = Shown();
        // Takes a slide that is already in the line, so this moves it instead of adding one.
        line.InsertObject(Slide(c.slide), c.time);
        EXPECT_EQ(Shown(), c.expected) << before << ", slide " << c.slide << " to " << c.time;
    }
}

TEST_F(Slides, CloseAGapThatAProjectHas)
{
    Load(line, R"(<Line><Objects><Object begin="0" end="100"><Source sourcetype="color" color="0"/></Object>
        <Object begin="200" end="300"><Source sourcetype="color" color="1"/></Object></Objects></Line>)");
    auto slide = std::make_unique<SourceLineObject>(ColorSource::Create(2));
    slide->SetEnd(50);
    // 210 is in the first half of the slide at 200-300, so the new one goes ahead of it. Both then
    // close up to the slide ending at 100, and the gap is gone.
    line.InsertObject(std::move(slide), 210);
    EXPECT_EQ(Shown(), "0:0-100 2:100-150 1:150-250");
}

TEST_F(Slides, KeepOnlyTheGivenParts)
{
    // Parts count from the slide's own beginning and may reach beyond it on either side, so {-20,
    // 10} gives 30. Fractions are cut off: {0, 0.5} and {20.2, 20.7} come to nothing. A part of no
    // length removes the slide, whereas an empty list, a reversed part or overlapping parts leave
    // the line untouched, with its transitions.
    struct {
        std::vector<BaseLine::Part> parts;
        const char* expected;
    } const cases[] = {
        {{{20, 40}, {60, 70}}, "0:0-100 1:100-120 1:120-130 2:130-230"},
        {{{0, 10}, {90, 100}}, "0:0-100 1:100-110 1:110-120 2:120-220"},
        {{{-20, 10}}, "0:0-100 1:100-130 2:130-230"},
        {{{10, 20}, {120, 150}}, "0:0-100 1:100-110 1:110-140 2:140-240"},
        {{{30, 30}}, "0:0-100 2:100-200"},
        {{{0.4, 20}}, "0:0-100 1:100-120 2:120-220"},
        {{{0, 0.5}}, "0:0-100 2:100-200"},
        {{{0, 10}, {20.2, 20.7}}, "0:0-100 1:100-110 2:110-210"},
        {{{30, 40}, {50, 5}, {8, 12}}, "0:0-100 1:90-190 2:180-280"},
        {{{30, 50}, {40, 60}}, "0:0-100 1:90-190 2:180-280"}, // not in order: refused
        {{}, "0:0-100 1:90-190 2:180-280"},
    };
    for (auto& c : cases) {
        Show({100, 100, -10, 100, -10});
        line.ReplaceWithParts(Slide(1), c.parts);
        EXPECT_EQ(Shown(), c.expected);
    }
}

TEST_F(Slides, KeepTheirEffectsInPartsBeyondThem)
{
    // The parts lie wholly outside the slide, which is 100 long. An effect that lasts up to the
    // nearer edge is carried on over such a part at full strength, even if it began with a fade;
    // one that ended at 0.5 must not appear there.
    struct {
        BaseLine::Part part;
        const char* effect;
        bool covers;
    } const cases[] = {
        {{150, 200}, "<Effect/>", true},
        {{-80, -30}, "<Effect/>", true},
        {{150, 200}, "<Effect begin='0.5' fadein='0.7'/>", true},
        {{150, 200}, "<Effect fadeout='0.5' end='0.5'/>", false},
    };
    for (auto& c : cases) {
        Show({100, 100});
        Load(*Slide(1)->GetVideoEffects()->Add(), c.effect);
        line.ReplaceWithParts(Slide(1), {c.part});
        const Effect& effect = *Slide(1)->GetVideoEffects()->GetItem(0);
        // Positions are shares of the slide, so a fade-in done by 0 and a fade-out from 1 on leave
        // no fade within it.
        EXPECT_EQ(effect.GetFadeIn() <= 0 && effect.GetFadeOut() >= 1, c.covers) << c.part.begin << c.effect;
        // Tells whether the effect touches the slide at all; in the last case it has to lie
        // outside.
        EXPECT_EQ(effect.GetBegin() < 1 && effect.GetEnd() > 0, c.covers) << c.part.begin << c.effect;
    }
}

TEST_F(Slides, TakeTheOtherLinesWithThem)
{
    auto const reset = [&](bool binding) {
        timeline.Reset();
        Show({1000, 1000, 1000});
        // Hides the fixture's line, which Show above has just filled; from here on the name means
        // the text line.
        EffectLine& line = *timeline.GetTextGroup()->AddLine();
        for (double begin : {500, 1500, 2500}) {
            auto text = std::make_unique<EffectLineObject>();
            text->SetEnd(100);
            line.InsertObject(std::move(text), begin);
            timeline.GetMarkers()->AddMarker()->SetTime(begin);
        }
        // Switched only once slides, texts and markers are in place, so just the edit under test
        // is affected by it.
        timeline.SetTimeBinding(binding);
        return &line;
    };
    auto const markers = [&] {
        std::string text;
        for (int i = 0; i < timeline.GetMarkers()->GetCount(); i++)
            text += std::to_string(int(timeline.GetMarkers()->GetMarker(i)->GetTime())) + " ";
        return text;
    };

    EffectLine* bound = reset(true);
    // The first slide grows by 200, so what stands after it moves on by 200, while the text and
    // the marker at 500 stay.
    Slide(0)->SetEnd(1200);
    EXPECT_EQ(Ranges(*bound), "500-600 1700-1800 2700-2800");
    EXPECT_EQ(markers(), "500 1700 2700 ");
    bound = reset(true);
    // The slide at 1000-2000 takes the text and the marker at 1500 with it, and those at 2500 move
    // up to 1500.
    Slide(1)->Delete();
    EXPECT_EQ(Ranges(*bound), "500-600 1500-1600");
    EXPECT_EQ(markers(), "500 1500 ");
    // Without the binding the same deletion leaves the texts where they were.
    bound = reset(false);
    Slide(1)->Delete();
    EXPECT_EQ(Ranges(*bound), "500-600 1500-1600 2500-2600");
}

TEST_F(Slides, AClipUsesLessOfItsFileWhenItIsTrimmed)
{
    // The file lasts 10000 but the clip uses only its first 8000, which leaves room to extend the
    // end and none before the beginning.
    fakes::Files() = {{"clip", {.duration = 10'000}}};
    line.AppendObject(std::make_unique<SourceLineObject>(VideoSource::Create("clip", 0, 8000)));
    SourceLineObject* const clip = Slide(0);
    auto* const source = static_cast<TimedSource*>(clip->GetSource());
    // The steps build on each other. Cutting 2000.7 off the front counts as 2000, so the source
    // starts there and the clip, moved back to 0, ends at 6000. Pulling the front out again stops
    // at the start of the file, and pulling the end out stops at 10000.
    struct {
        std::function<void()> edit;
        double end, source_begin, source_end;
    } const cases[] = {
        {[&] { clip->SetBegin(2000.7); }, 6000, 2000, 8000},
        {[&] { clip->SetBegin(-9999); }, 8000, 0, 8000},
        {[&] { clip->SetEnd(99'999); }, 10'000, 0, 10'000},
        {[&] { clip->SetEnd(500); }, 500, 0, 500},
    };
    for (auto& c : cases) {
        c.edit();
        EXPECT_EQ(clip->GetBegin(), 0);
        EXPECT_EQ(clip->GetEnd(), c.end);
        EXPECT_EQ(source->GetBegin(), c.source_begin);
        EXPECT_EQ(source->GetEnd(), c.source_end);
    }

    // A file that is gone gives no more than is used of it, and no less.
    fakes::Files().clear();
    clip->SetEnd(700);
    EXPECT_EQ(clip->GetEnd(), 500);
    clip->SetEnd(400);
    EXPECT_EQ(clip->GetEnd(), 400);
}

}
