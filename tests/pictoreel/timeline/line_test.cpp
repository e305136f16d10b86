/*
 * Checks what lines do with their objects: finding, placing, cutting, locking, handing them to
 * another line, and saving. Fill turns a text such as "0-100 200-300" into objects and Ranges
 * turns a line back into such a text, so a case reads as a before and an after. The fixture's own
 * line takes effect objects, which may have gaps between them; tests that need clips take a mix,
 * pip or source line from the same timeline. Tables of cases share that one line and reset it
 * before each case.
 */
#include "files.h"
#include "platform/base/numbers.h"
#include "text.h"

#include <cmath>
#include <gtest/gtest.h>

namespace TimeLineEditing {
namespace {

// Takes "0-100 200-300" as objects on the line.
void Fill(BaseLine& line, std::string_view ranges)
{
    // Ranges must be well formed, as the numbers are dereferenced unchecked. Just the dash is
    // dropped by hand; the space before the next range is left to TakeNumber.
    for (std::string_view rest = ranges; !rest.empty();) {
        auto object = line.CreateObject();
        double const begin = *base::TakeNumber<double>(rest);
        rest.remove_prefix(1);
        // The end is set first: a new object begins at 0, and a begin of 200 would otherwise lie
        // past its end.
        object->SetEnd(*base::TakeNumber<double>(rest));
        object->SetBegin(begin);
        line.AddObject(std::move(object));
    }
}

BaseLineObject* ObjectAt(BaseLine& line, int index)
{
    // The index must be less than the number of objects, since nothing stops the walk at the end
    // of the line.
    BaseLineObject* object = line.GetFirstObject();
    while (index-- > 0)
        object = line.GetNextObject(object);
    return object;
}

std::string TakeText(BaseLine& line, int index)
{
    BaseLineObject* const object = ObjectAt(line, index);
    // Taken before the removal, because the object is destroyed when the returned pointer is
    // dropped.
    std::string text = Text(*object);
    RemoveLineObject(&line, object);
    return text;
}

void AddFromText(BaseLine& line, const std::string& text)
{
    auto object = line.CreateObject();
    EXPECT_TRUE(Load(*object, text));
    EXPECT_TRUE(AddLineObject(&line, std::move(object)));
}

class Line : public testing::Test {
protected:
    // Declared before the timeline, so the library runs before the timeline is made and until
    // after it is destroyed.
    fakes::Library library;
    TimeLine timeline;
    EffectLine& line = *timeline.GetTextGroup()->AddLine();
};

}

TEST_F(Line, FindsObjectsByTime)
{
    Fill(line, "100-200 200-300 400-500");
    // A range holds its begin but not its end: At 200 finds the second object, not the one that
    // ends there. LastBegun also finds an object that is over, so 350 gives the one at 200-300.
    // FirstNotEnded counts an object ending exactly at the time as ended: 300 gives the third and
    // 500 gives none.
    struct {
        double time;
        FindMode mode;
        int index;
    } const cases[] = {{99, FindMode::At, -1}, {199.9, FindMode::At, 0}, {200, FindMode::At, 1},
        {350, FindMode::At, -1}, {99, FindMode::LastBegun, -1}, {350, FindMode::LastBegun, 1},
        {999, FindMode::LastBegun, 2}, {0, FindMode::FirstNotEnded, 0}, {300, FindMode::FirstNotEnded, 2},
        {500, FindMode::FirstNotEnded, -1}, {200, FindMode::BeginsAt, 1}, {201, FindMode::BeginsAt, -1}};
    for (auto& c : cases) {
        EffectLineObject* const found = line.FindObjectAt(c.time, c.mode);
        EXPECT_EQ(found ? found->GetIndex() : -1, c.index) << c.time << " " << int(c.mode);
    }
}

TEST_F(Line, FindsAPlaceForWhatIsDropped)
{
    // The dropped object is 100 long. In the sixth case the gaps at 150 and 300 are just 50 wide,
    // so it goes on to 400, where 100 are free. With shrink it takes the gap at 150 and comes out
    // 50 long. Fractions are cut off, and a time before 0 becomes 0.
    struct {
        const char* there;
        double time;
        bool shrink;
        double begin, duration;
    } const cases[] = {
        {"", 1500.7, false, 1500, 100},
        {"", -3, false, 0, 100},
        {"200-300", 150, false, 100, 100}, // moved up to fit before the next
        {"50-150 200-300", 200, false, 300, 100}, // the gap before is too small
        {"50-150 200-300", 200, true, 150, 50},
        {"50-150 200-300 350-400 500-600", 100, false, 400, 100},
        {"50-150 200-300 350-400 500-600", 120, true, 150, 50},
        {"0-100", 60, false, 100, 100},
    };
    for (auto& c : cases) {
        line.Reset();
        Fill(line, c.there);
        EffectLineObject object;
        object.SetEnd(100);
        // Impossible values, so that a result which isn't filled in shows up.
        double begin = -1, duration = -1;
        EXPECT_TRUE(line.FindPlace(&object, c.time, begin, c.shrink, duration));
        EXPECT_EQ(begin, c.begin) << c.there << " at " << c.time;
        EXPECT_EQ(duration, c.duration) << c.there << " at " << c.time;
    }
}

TEST_F(Line, Edits)
{
    // Inserting at 50 stretches the object around it to 0-130, while inserting at 100, where the
    // object ends, just moves the later one. Removing 100 from -50 takes away what lies before 50,
    // so 10-100 becomes 0-50. Parts are counted from the begin of the object they replace and laid
    // end to end: 10-30 and 80-95 of the object at 100 become 100-120 and 120-135, and the object
    // after them stays.
    struct {
        const char* there;
        void (*edit)(BaseLine& line);
        const char* expected;
    } const cases[] = {
        {"0-100 200-300", [](BaseLine& l) { l.InsertTime(50, 30); }, "0-130 230-330"},
        {"0-100 200-300", [](BaseLine& l) { l.InsertTime(100, 30); }, "0-100 230-330"},
        {"0-100 200-300", [](BaseLine& l) { l.RemoveTime(20, 30); }, "0-70 170-270"},
        {"0-100 200-300", [](BaseLine& l) { l.RemoveTime(50, 200); }, "0-50 50-100"},
        {"0-100 120-140 200-300", [](BaseLine& l) { l.RemoveTime(100, 50); }, "0-100 150-250"},
        {"10-100 200-300", [](BaseLine& l) { l.RemoveTime(-50, 100); }, "0-50 150-250"},
        {"0-100 200-300", [](BaseLine& l) { l.RemoveTime(0, 0); }, "0-100 200-300"},
        {"0-100 200-300", [](BaseLine& l) { l.SplitAt(250.5); }, "0-100 200-250 250-300"},
        {"0-100 200-300", [](BaseLine& l) { l.GetLastObject()->SetBegin(50); }, "0-100 100-300"},
        {"0-100 200-300", [](BaseLine& l) { l.GetFirstObject()->SetEnd(250); }, "0-200 200-300"},
        {"0-100 200-300", [](BaseLine& l) { l.GetFirstObject()->MoveBy(500); }, "200-300 500-600"},
        {"0-100 200-300", [](BaseLine& l) { l.GetFirstObject()->Delete(); }, "200-300"},
        {"100-200 300-350", [](BaseLine& l) { l.ReplaceWithParts(l.GetFirstObject(), {{10, 30}, {80, 95}}); },
            "100-120 120-135 300-350"},
    };
    for (auto& c : cases) {
        // Reset has to lift the lock left by the case before, or the edit below would change
        // nothing.
        line.Reset();
        Fill(line, c.there);
        c.edit(line);
        EXPECT_EQ(Ranges(line), c.expected) << c.there;

        line.Reset();
        Fill(line, c.there);
        // Locked after Fill, so that the edit alone is tried against the lock.
        line.SetLocked(true);
        c.edit(line);
        EXPECT_EQ(Ranges(line), c.there) << "locked";
    }
}

TEST_F(Line, ObjectsOfOneBeginKeepTheirOrderInAProject)
{
    // Of two objects with one begin the later added goes in front. Loading adds them one by one as
    // well, yet must not turn the saved order round.
    Fill(line, "100-200 100-300");
    EXPECT_EQ(Ranges(line), "100-300 100-200");
    line.CopyFrom(EffectLine(nullptr));
    Fill(line, "100-200 100-300");
    std::string const text = Text(line);
    EXPECT_TRUE(Load(line, text));
    EXPECT_EQ(Text(line), text);
}

TEST_F(Line, AnObjectPutBackStandsWhereItStood)
{
    Fill(line, "100-200 100-300 100-400 500-600");
    std::string const text = Text(line);
    for (int first = 0; first < 4; first++) {
        // Counts places in the line with the first object already gone, so three are left.
        for (int second = 0; second < 3; second++) {
            auto one = RemoveLineObject(&line, ObjectAt(line, first));
            auto other = RemoveLineObject(&line, ObjectAt(line, second));
            // They go back in the opposite order, so that each one meets the line as it was when
            // it left.
            AddLineObject(&line, std::move(other));
            AddLineObject(&line, std::move(one));
            EXPECT_EQ(Text(line), text) << first << " " << second;

            // Undo keeps texts, not objects.
            std::string const one_text = TakeText(line, first), other_text = TakeText(line, second);
            // The texts were taken in the order of their declaration, `one_text` first, so here
            // too the last one taken goes back first.
            AddFromText(line, other_text);
            AddFromText(line, one_text);
            EXPECT_EQ(Text(line), text) << first << " " << second << " from their texts";
        }
    }
}

TEST_F(Line, LoadingALineTouchesThatLineOnly)
{
    SourceLine& slides = *timeline.GetSourceLine();
    slides.AppendObject(std::make_unique<SourceLineObject>(ColorSource::Create(1)));
    slides.GetFirstObject()->SetEnd(5000);
    slides.SetVolume(40);
    Fill(line, "1000-2000");
    timeline.GetMarkers()->AddMarker()->SetTime(3000);

    // The text at 1000-2000 and the marker at 3000 both lie over the slide at 0-5000, so it would
    // show if emptying and refilling the slides shifted anything else.
    std::string const album = Text(timeline);
    EXPECT_TRUE(Load(slides, Text(slides)));
    EXPECT_EQ(Text(timeline), album);
    EXPECT_TRUE(Load(*slides.GetGroup(), Text(*slides.GetGroup())));
    EXPECT_EQ(Text(timeline), album);
}

TEST_F(Line, OneBadObjectLosesNoOther)
{
    SourceLine& slides = *timeline.GetSourceLine();
    EXPECT_FALSE(Load(slides, R"(<Line locked="1"><Objects>
        <Object begin="0" end="12.5"><Source sourcetype="color" color="1"/></Object>
        <Object begin="10" end="20"><Source sourcetype="hologram"/></Object>
        <!-- not an object -->
        <Object begin="20" end="30"><Source sourcetype="color" color="3"/></Object></Objects></Line>)"));
    // The failed load still keeps the good objects and the lock. The bad one leaves its gap open,
    // although edits keep slides without gaps. Ranges tells whole numbers, hence the separate look
    // at 12.5.
    EXPECT_EQ(Ranges(slides), "0-12 20-30");
    EXPECT_EQ(slides.GetFirstObject()->GetEnd(), 12.5);
    EXPECT_TRUE(slides.IsLocked());
}

TEST_F(Line, ALockedLineKeepsItsObjectsFromOthers)
{
    EffectLine& other = *timeline.GetTextGroup()->AddLine();
    Fill(line, "0-100");
    line.SetLocked(true);
    // Taking an object over also changes the line it comes from, so that line's lock counts
    // although `other` is open.
    EXPECT_FALSE(other.InsertObject(line.GetFirstObject(), 0));
    line.GetFirstObject()->Delete();
    EXPECT_EQ(Ranges(line), "0-100");
    EXPECT_EQ(Ranges(other), "");

    line.SetLocked(false);
    EXPECT_TRUE(other.AppendObject(line.GetFirstObject()));
    EXPECT_EQ(Ranges(line), "");
    EXPECT_EQ(Ranges(other), "0-100");
}

TEST_F(Line, TakesOnlyItsOwnKind)
{
    auto const clip = [](std::unique_ptr<Source> source) { return std::make_unique<PipLineObject>(std::move(source)); };
    auto const sound = [](std::unique_ptr<Source> source) {
        return std::make_unique<MixLineObject>(std::move(source));
    };
    MixLine& mix = *timeline.GetMixGroup()->AddLine();
    PipLine& pip = *timeline.GetPipGroup()->AddLine();
    EXPECT_FALSE(line.AppendObject(clip(nullptr)));
    // A mix line wants something with sound: it refuses an image but takes a video. A pip line
    // wants a picture, so it refuses a sound but takes a colour.
    EXPECT_FALSE(mix.AppendObject(sound(ImageSource::Create("a", 1, 1))));
    EXPECT_TRUE(mix.AppendObject(sound(VideoSource::Create("a", 0, 1))));
    EXPECT_FALSE(pip.AppendObject(clip(AudioSource::Create("a", 0, 1))));
    EXPECT_TRUE(pip.AppendObject(clip(ColorSource::Create(1))));

    // What was refused stays with the caller.
    BaseLine::ObjectPtr refused = clip(nullptr);
    // std::move just offers the pointer; AppendObject may empty it only once it has accepted the
    // object.
    EXPECT_FALSE(mix.AppendObject(std::move(refused)));
    EXPECT_TRUE(refused);
}

TEST_F(Line, ClipsAreCutWhereTimeIsInserted)
{
    MixLine& mix = *timeline.GetMixGroup()->AddLine();
    mix.AppendObject(std::make_unique<MixLineObject>(AudioSource::Create("song", 1000, 9000)));
    mix.GetFirstObject()->GetAudioEnvelope()->AddPoint(3000, 1);
    // An effect object would be stretched here, but a clip is cut in two. The second piece starts
    // 2000 into a clip that began at 1000 in the file, hence 3000 below.
    mix.InsertTime(2000, 500);
    EXPECT_EQ(Ranges(mix), "0-2000 2500-8500");
    // The second half goes on where the first one stopped, and the envelope lies on the same sound.
    EXPECT_EQ(mix.GetLastObject()->GetLoopBegin(true), 3000);
    EXPECT_EQ(mix.GetLastObject()->GetAudioEnvelope()->GetPoint(0).time, 3000);

    // Takes out 1000 to 3000: the last 1000 of the first piece, the gap, and the first 500 of the
    // second, whose place in the file moves from 3000 to 3500.
    mix.RemoveTime(1000, 2000);
    EXPECT_EQ(Ranges(mix), "0-1000 1000-6500");
    EXPECT_EQ(mix.GetLastObject()->GetLoopBegin(true), 3500);
}

TEST_F(Line, APieceOfATextOnlyComesWhereTheTextDoes)
{
    // A cut within a fade leaves that fade whole on one side. Cut at 200, the fade-in from 100 to
    // 300 ends at 200 and the second piece starts fully shown. Cut at 850, the fade-out due at 800
    // starts at 850, in the second piece.
    struct {
        double time;
        std::vector<double> expected; // begin, fade-in, fade-out and end of the pieces, as they lie on the line
    } const cases[] = {
        {500, {100, 300, 500, 500, 500, 500, 800, 900}},
        {200, {100, 200, 200, 200, 200, 200, 800, 900}},
        {850, {100, 300, 850, 850, 850, 850, 850, 900}},
    };
    for (auto& c : cases) {
        line.Reset();
        Load(line, R"(<Line><Objects><Object begin="0" end="1000"><Effects>
            <Effect begin="0.1" fadein="0.3" fadeout="0.8" end="0.9"/></Effects></Object></Objects></Line>)");
        line.SplitAt(c.time);
        std::vector<double> times;
        for (auto* piece = line.GetFirstObject(); piece; piece = line.GetNextObject(piece)) {
            const Effect& effect = *piece->GetEffects()->GetItem(0);
            // Effect times are fractions of their own piece: 0.2 of the piece 0-500 is 100 on the
            // line. Rounding takes off what the division left over.
            for (double time : {effect.GetBegin(), effect.GetFadeIn(), effect.GetFadeOut(), effect.GetEnd()})
                times.push_back(std::round(piece->GetBegin() + time * piece->GetDuration()));
        }
        EXPECT_EQ(times, c.expected) << c.time;
    }
}

}
