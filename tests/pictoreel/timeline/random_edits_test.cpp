// Long rows of edits, sensible and not, after each of which a timeline must hold together.

#include "files.h"
#include "recorder.h"
#include "text.h"

#include <array>
#include <cmath>
#include <gtest/gtest.h>
#include <map>
#include <random>

namespace TimeLineEditing {
namespace {

// Makes one random change per Edit, and Complaint then checks the whole timeline. The two belong
// in turns, because Complaint also empties the recorder, so that its next answer concerns the next
// edit alone. A seed stands for one row of edits, which lets a failure be repeated.
class Editor {
public:
    explicit Editor(uint32_t seed) : random_(seed)
    {
        // Odd seeds run with time binding, even ones without.
        timeline_.SetTimeBinding(seed % 2);
        timeline_.GetEventsDispatcher()->AddReceiver(&recorder_);
    }
    // recorder_ is destroyed before timeline_, being declared after it, so it has to be taken off
    // first.
    ~Editor() { timeline_.GetEventsDispatcher()->RemoveReceiver(&recorder_); }

    // Says what it did.
    std::string Edit();
    // What is wrong with the timeline; empty when nothing is.
    std::string Complaint();

private:
    // The numbers of mt19937 are fixed by the standard, while those of the standard distributions
    // are up to each library. `below` must be above 0, as it divides.
    int Number(int below) { return static_cast<int>(random_() % below); }
    bool Chance(int percent) { return Number(100) < percent; }
    // One time in twenty lies before the start of the line. Of the others one in ten has a
    // fraction, which puts the rounding of positions to the test.
    double Time() { return Chance(5) ? -500.0 : Number(40'000) + (Chance(10) ? 0.7 : 0); }

    // All but that of the slides.
    std::array<BaseGroup*, 5> Groups()
    {
        return {timeline_.GetDeletionLine()->GetGroup(), timeline_.GetVideoEffectGroup(), timeline_.GetTextGroup(),
            timeline_.GetMixGroup(), timeline_.GetPipGroup()};
    }
    BaseLine* AnyLine();
    BaseLineObject* AnyObject(BaseLine* line);
    std::unique_ptr<Source> AnySource();
    BaseLine::ObjectPtr NewObject(BaseLine* line);
    std::string EditObject(BaseLine* line, BaseLineObject* object);
    void Split(BaseLine& line, double time);
    void RemoveTime(BaseLine& line, double time, double duration);
    static std::string ComplaintOf(const BaseLine& line, bool source_line);

    std::mt19937 random_;
    TimeLine timeline_;
    Recorder recorder_;
    std::string complaint_;
};

BaseLine* Editor::AnyLine()
{
    if (Chance(60))
        return timeline_.GetSourceLine();
    // The 5 must match the size of the array from Groups().
    BaseGroup* const group = Groups()[Number(5)];
    // An empty group gets its first line here; Number(0) below would divide by zero.
    if (group->GetLineCount() == 0)
        return group->AddLine();
    return group->GetLine(Number(group->GetLineCount()));
}

BaseLineObject* Editor::AnyObject(BaseLine* line)
{
    BaseLineObject* object = line->GetFirstObject();
    // An empty line is asked for no number, for the same reason, and gives null, which Edit has to
    // expect.
    for (int i = line->IsEmpty() ? 0 : Number(line->GetObjectCount()); i > 0; i--)
        object = line->GetNextObject(object);
    return object;
}

std::unique_ptr<Source> Editor::AnySource()
{
    switch (Number(4)) {
    case 0:
        return ImageSource::Create("/Фото/зима 1.jpg", 4000, 3000);
    case 1:
        return ColorSource::Create(-Number(1000));
    case 2:
        return AudioSource::Create("/music/夏.mp3", 0, 8000);
    default: {
        // The end is at most 2999 + 1 + 5999 = 8999, within the 10'000 that the test gives this
        // file, and the length is at least 1.
        double const begin = Number(3000);
        return VideoSource::Create("/clip.mpg", begin, begin + 1 + Number(6000));
    }
    }
}

BaseLine::ObjectPtr Editor::NewObject(BaseLine* line)
{
    // The object fits the kind of line, but its source may not: a mix line can be offered an
    // image. Such refusals are part of the test, so Edit doesn't look at the results.
    if (dynamic_cast<EffectLine*>(line))
        return std::make_unique<EffectLineObject>();
    if (dynamic_cast<DeletionLine*>(line))
        return std::make_unique<DeletionLineObject>();
    if (dynamic_cast<MixLine*>(line))
        return std::make_unique<MixLineObject>(AnySource());
    if (dynamic_cast<PipLine*>(line))
        return std::make_unique<PipLineObject>(AnySource());
    return std::make_unique<SourceLineObject>(AnySource());
}

std::string Editor::Edit()
{
    BaseLine* const line = AnyLine();
    BaseLineObject* const object = AnyObject(line);
    double const time = Time();
    double const duration = Chance(10) ? 0 : Number(5000);
    // Put together before the edit, since the line may be deleted by it.
    std::string const where =
        "line " + std::to_string(line->GetIndex()) + " " + typeid(*line).name() + " at " + std::to_string(time);

    // Three numbers in fifteen add an object and the six without a case of their own change one,
    // so lines fill up and still get worked over.
    switch (Number(15)) {
    case 0:
    case 1:
    case 2: {
        auto added = NewObject(line);
        // What comes without a length, such as an image, gets a random one, which may also be 0.
        added->SetEnd(added->GetDuration() ? added->GetEnd() : Number(6000));
        if (Chance(30)) {
            line->AppendObject(std::move(added));
            return "append to " + where;
        }
        line->InsertObject(std::move(added), time);
        return "insert into " + where;
    }
    case 3:
        Split(*line, time);
        return "split " + where;
    case 4:
        RemoveTime(*line, time, duration);
        return "remove " + std::to_string(duration) + " from " + where;
    case 5:
        line->InsertTime(time, duration);
        return "insert " + std::to_string(duration) + " into " + where;
    case 6:
        // A locked line is unlocked for sure, but an open one is locked just three times in ten,
        // so that locks don't bring the edits to a standstill.
        line->SetLocked(!line->IsLocked() && Chance(30));
        return "lock " + where;
    case 7:
        timeline_.GetMarkers()->AddMarker()->SetTime(time);
        return "mark";
    case 8:
        // The group may have fewer than three lines, so MoveLine also has to put up with numbers
        // that don't exist.
        line->GetGroup()->MoveLine(Number(3), Number(3));
        if (Chance(30))
            line->Delete();
        return "move lines or delete " + where;
    default:
        return object ? EditObject(line, object) + " of " + where : "nothing";
    }
}

// What a line shows from when to when, however many pieces it is cut into: where the files of its clips begin, and
// where their effects do what.
std::map<std::string, std::pair<double, double>> Shown(const BaseLine& line)
{
    // Pieces of one clip must get the same key, so the key is made of times that a cut leaves
    // alone, and the value spans from the first piece's begin to the last one's end.
    std::map<std::string, std::pair<double, double>> shown;
    for (auto* object = line.GetFirstObject(); object; object = line.GetNextObject(object)) {
        std::string name;
        auto const add = [&](double time) { name += std::to_string(std::llround(time * 100)) + " "; };
        if (auto* const clip = dynamic_cast<BaseSourceLineObject*>(object)) {
            // The place on the line where the file would start. A clip at 5000 that starts 3000
            // into its file gives 2000; cut at 7000, its second piece starts 5000 into the file
            // and gives 2000 again.
            if (dynamic_cast<TimedSource*>(clip->GetSource()))
                add(clip->GetBegin() - clip->GetLoopBegin(true));
            for (int i = 0; i < clip->GetVideoEffects()->GetCount(); i++) {
                const Effect& effect = *clip->GetVideoEffects()->GetItem(i);
                // The key holds if a cut leaves these times on the line as they are, so a piece's
                // fractions may come to lie below 0 or above 1.
                for (double time : {effect.GetBegin(), effect.GetFadeIn(), effect.GetFadeOut(), effect.GetEnd()})
                    add(clip->GetBegin() + time * clip->GetDuration());
            }
        }
        // Objects come in order of their begin, so the first piece sets the begin and later ones
        // can just push the end out.
        auto const [there, added] = shown.try_emplace(name, object->GetBegin(), object->GetEnd());
        there->second.second = std::max(there->second.second, object->GetEnd());
    }
    return shown;
}

void Editor::Split(BaseLine& line, double time)
{
    auto const before = Shown(line);
    line.SplitAt(time);
    // Kept in a member, because Edit returns what it did; Complaint passes it on.
    if (Shown(line) != before)
        complaint_ = "a cut changes what is shown";
}

void Editor::RemoveTime(BaseLine& line, double time, double duration)
{
    auto const end = [&] { return line.IsEmpty() ? 0 : line.GetLastObject()->GetEnd(); };
    double const before = end();
    // Works out what should go, with the start rounded down and both ends held within the line.
    // Removing 3000 from -500 means from 0 to 2500, so 2500 and not 3000. `before` is at least 0,
    // as std::clamp needs its bounds in order.
    double const from = std::clamp(std::floor(time), 0.0, before);
    double const to = std::clamp(std::floor(time) + duration, from, before);
    // Checked for the slides, which have no gaps. On another line, losing the last object also
    // loses the gap before it, and the end moves by more.
    if (line.RemoveTime(time, duration) && &line == timeline_.GetSourceLine() && end() != before - (to - from))
        complaint_ = "more or less is removed than asked for";
}

std::string Editor::EditObject(BaseLine* line, BaseLineObject* object)
{
    // Read before the edit, which may destroy the object.
    std::string const which = " object " + std::to_string(object->GetIndex());
    double const time = Time();
    switch (Number(8)) {
    case 0:
        object->SetBegin(time);
        return "begin " + std::to_string(time) + which;
    case 1:
        object->SetEnd(time);
        return "end " + std::to_string(time) + which;
    case 2:
        object->MoveBy(time - object->GetBegin());
        return "move to " + std::to_string(time) + which;
    case 3: {
        // From -1000 to 499, so two moves in three go back over the object before, which is how
        // slides get transitions.
        double const delta = Number(1500) - 1000;
        object->MoveBy(delta);
        return "move by " + std::to_string(delta) + which;
    }
    case 4:
        object->Delete();
        return "delete" + which;
    case 5: {
        // This can turn out to be the line the object is already on.
        BaseLine* const other = AnyLine();
        other->InsertObject(object, time);
        return "to another line" + which;
    }
    case 6: {
        std::vector<BaseLine::Part> parts;
        // Each part begins where the last one ended plus a random gap, so parts are in order and
        // don't overlap. They may still be empty, start up to 500 before the object or reach past
        // its end.
        for (double begin = Number(2000) - 500; begin < object->GetDuration() + 500; begin += Number(1500)) {
            parts.push_back({begin, begin + Number(1500)});
            begin = parts.back().end;
        }
        line->ReplaceWithParts(object, parts);
        return std::to_string(parts.size()) + " parts" + which;
    }
    default:
        if (auto* const clip = dynamic_cast<BaseSourceLineObject*>(object)) {
            clip->GetAudioEnvelope()->AddPoint(Number(3) * 1000, Number(100) * 0.01);
            Effect& effect = *clip->GetVideoEffects()->Add();
            // Quotes, angle brackets, a line break and letters beyond ASCII all have to survive
            // saving and loading.
            effect.SetProperty("Text", com::Variant::Text("“größer” <" + which + "\n>"));
            effect.SetFades(Number(10) * 0.1, 1);
        }
        return "details" + which;
    }
}

std::string Editor::ComplaintOf(const BaseLine& line, bool source_line)
{
    // Starts at 0, so the first slide has to begin there or it counts as leaving a gap.
    double end = 0;
    double transition = 0;
    const BaseLineObject* previous = nullptr;
    for (auto* object = line.GetFirstObject(); object; object = line.GetNextObject(object)) {
        std::string const name = "object " + std::to_string(object->GetIndex());
        if (object->GetLine() != &line)
            return name + " does not know its line";
        if (object->GetBegin() < 0 || object->GetBegin() > object->GetEnd())
            return name + " has a wrong range";
        if (previous && object->GetBegin() < previous->GetBegin())
            return name + " stands in the wrong place";
        if (source_line && object->GetBegin() > end)
            return name + " leaves a gap";
        if (!source_line && object->GetBegin() < end)
            return name + " overlaps the one before";
        // Slides overlap by the length of their transition: 0-3000 followed by 2400-5400 gives
        // 600. Elsewhere the check above has ruled out an overlap.
        double const next_transition = source_line ? end - object->GetBegin() : 0;
        // `transition` is the one at the begin of the object before, `next_transition` the one at
        // its end. Both must fit into it: 600 and 600 are too much for 1000.
        if (previous && transition + next_transition > previous->GetDuration())
            return name + " comes before the transition to the one before has ended";
        if (next_transition > object->GetDuration())
            return name + " is shorter than its transition";
        transition = next_transition;
        end = object->GetEnd();
        previous = object;
    }
    return {};
}

std::string Editor::Complaint()
{
    if (!complaint_.empty())
        return complaint_;
    std::string complaint = ComplaintOf(*timeline_.GetSourceLine(), true);
    for (BaseGroup* group : Groups()) {
        // Stops at the first complaint, so a later sound line can't overwrite it.
        for (int i = 0; complaint.empty() && i < group->GetLineCount(); i++)
            complaint = ComplaintOf(*group->GetLine(i), false);
    }
    MarkerList& markers = *timeline_.GetMarkers();
    for (int i = 1; i < markers.GetCount(); i++) {
        if (markers.GetMarker(i)->GetTime() < markers.GetMarker(i - 1)->GetTime())
            return "markers are not sorted";
    }
    if (!complaint.empty())
        return complaint;
    // Asked before the record is taken, because Take empties it.
    if (!recorder_.IsBalanced())
        return "a change was not told before and after: " + recorder_.Take();
    recorder_.Take();

    std::string const text = Text(timeline_);
    TimeLine loaded;
    // A load that reports failure counts as a complaint even if the text comes out the same.
    // Comparing texts also covers the order of objects with one begin.
    return Load(loaded, text) && Text(loaded) == text ? "" : "loads as another timeline";
}

}

TEST(RandomEdits, NeverBreakATimeline)
{
    fakes::Library const library;
    // The paths are the ones that AnySource uses, and the lengths leave room for the ranges it
    // asks for.
    fakes::Files() = {{"/clip.mpg", {.duration = 10'000}}, {"/music/夏.mp3", {.duration = 8000}}};
    for (uint32_t seed = 1; seed <= 25; seed++) {
        Editor editor(seed);
        for (int step = 0; step < 200; step++) {
            std::string const edit = editor.Edit();
            // ASSERT leaves the test at the first failure. Going on would be of no use, as a
            // complaint noted by an edit stays for the life of its Editor.
            ASSERT_EQ(editor.Complaint(), "") << "seed " << seed << ", step " << step << ": " << edit;
        }
    }
}

}
