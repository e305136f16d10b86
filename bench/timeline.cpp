// How long it takes to make, save, load and describe albums of several lengths, and to edit one. Twice the slides
// should take twice the time.

#include "pictoreel/timeline/timeline.h"
#include "platform/base/clock.h"

#include <cstdio>

using namespace TimeLineEditing;

namespace {

// Slides with a zoom and a text, as the slide editor leaves them, and music under them.
void Fill(TimeLine& timeline, int slides)
{
    SourceLine& line = *timeline.GetSourceLine();
    for (int i = 0; i < slides; i++) {
        auto slide = std::make_unique<SourceLineObject>(
            ImageSource::Create("/home/user/Pictures/holiday/IMG_" + std::to_string(i) + ".jpg", 4000, 3000));
        slide->SetEnd(5000);
        // Both effects get the same six properties, so each slide adds about as much to the
        // document as any other.
        for (int id : {306, 513}) {
            Effect* const effect = slide->GetVideoEffects()->Add();
            effect->SetId(id);
            for (auto* name : {"rect-left", "rect-top", "rect-right", "rect-bottom", "color", "font-size"})
                effect->SetProperty(name, com::Variant::Double(0.25));
        }
        line.AppendObject(std::move(slide));
        // A slide lasts 5000 and reaches 1000 into the one before it, so each one after the first
        // makes the album 4000 longer: 300 slides last 1,201,000.
        if (i > 0)
            line.GetLastObject()->MoveBy(-1000);
    }
    auto song = std::make_unique<MixLineObject>(AudioSource::Create("/home/user/Music/song.mp3", 0, 180'000));
    // The song is cut or stretched to the end of the last slide, so it can be added only when all
    // the slides are in place.
    song->SetEnd(line.GetLastObject()->GetEnd());
    timeline.GetMixGroup()->AddLine()->AppendObject(std::move(song));
}

template <class Work>
void Measure(const char* name, int times, Work work)
{
    base::Stopwatch const watch;
    for (int i = 0; i < times; i++)
        work();
    // The mean of all the runs. Steps that are timed once pass 1.
    std::printf("%-28s %8.3f ms\n", name, watch.Seconds() * 1000 / times);
}

// The same way as a project is saved: the album writes itself below a root, and the document is
// then turned into text.
std::string Save(const TimeLine& timeline)
{
    XML::XMLDocumentWrapper document;
    std::string text;
    timeline.Save(document.CreateRoot("TimeLine"));
    document.GetXml(text);
    return text;
}

void MeasureLength(int slides)
{
    std::printf("%d slides\n", slides);
    TimeLine timeline;
    // Shared by the steps, whose order therefore matters: saving fills it, loading reads it, and
    // the render document overwrites it.
    std::string text;
    Measure("  build", 1, [&] { Fill(timeline, slides); });
    Measure("  save", 1, [&] { text = Save(timeline); });
    Measure("  load", 1, [&] {
        XML::XMLDocumentWrapper document;
        // Loads into an album of its own. That album and the document are destroyed inside the
        // step, so this is timed as well.
        TimeLine loaded;
        if (!document.LoadXml(text) || !loaded.Load(document.GetRoot()))
            std::puts("does not load");
    });
    Measure("  render document", 1, [&] { timeline.ExportXml(text); });
}

void MeasureEdits(int slides)
{
    std::printf("edits of %d slides\n", slides);
    TimeLine timeline;
    Fill(timeline, slides);
    SourceLine& line = *timeline.GetSourceLine();
    // A slide from the middle, so that there are as many slides to push along behind it as there
    // are before it.
    SourceLineObject* const slide = line.FindObjectAt(timeline.GetDuration() / 2, FindMode::At);
    double duration = 5000;

    // The duration goes from 5000 to 11,000 - 5000 = 6000 and back again, so each call is a real
    // change and the album does not grow over the 1000 runs.
    Measure("  change a duration", 1000, [&] { slide->SetEnd(slide->GetBegin() + (duration = 11'000 - duration)); });
    Measure("  drag a transition", 1000, [&] { slide->MoveBy(slide->GetIndex() % 2 ? 1 : -1); });
    // It is a different slide each time, the one that has become the last. The number of slides
    // stays the same.
    Measure("  drag a slide to the front", 1000, [&] { line.InsertObject(line.GetLastObject(), 0); });
    Measure("  insert and delete a slide", 1000, [&] {
        auto added = slide->Clone();
        // The pointer has to be taken before the move, which hands the slide over to the line.
        // Deleting it through this pointer leaves the line as long as it was, so all the runs meet
        // the same album.
        BaseLineObject* const object = added.get();
        line.InsertObject(std::move(added), timeline.GetDuration() / 3);
        object->Delete();
    });
}

}

int main()
{
    // If the time follows the length, it is ten times as long for 3000 slides as for 300, and a
    // little over three times longer again for 10,000.
    for (int slides : {300, 3000, 10'000})
        MeasureLength(slides);
    MeasureEdits(300);
}
