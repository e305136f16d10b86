// How long an edit, a save and a load of the largest album take: 300 slides with their transitions.

#include "pictoreel/timeline/timeline.h"
#include "platform/base/clock.h"

#include <cstdio>

using namespace TimeLineEditing;

namespace {

constexpr int kSlides = 300;

// Slides with a zoom and a text, as the slide editor leaves them, and music under them.
void Fill(TimeLine& timeline)
{
    SourceLine& line = *timeline.GetSourceLine();
    for (int i = 0; i < kSlides; i++) {
        auto slide = std::make_unique<SourceLineObject>(
            ImageSource::Create("/home/user/Pictures/holiday/IMG_" + std::to_string(i) + ".jpg", 4000, 3000));
        slide->SetEnd(5000);
        for (int id : {306, 513}) {
            Effect* const effect = slide->GetVideoEffects()->Add();
            effect->SetId(id);
            for (auto* name : {"rect-left", "rect-top", "rect-right", "rect-bottom", "color", "font-size"})
                effect->SetProperty(name, com::Variant::Double(0.25));
        }
        line.AppendObject(std::move(slide));
        if (i > 0)
            line.GetLastObject()->MoveBy(-1000);
    }
    auto song = std::make_unique<MixLineObject>(AudioSource::Create("/home/user/Music/song.mp3", 0, 180'000));
    song->SetEnd(line.GetLastObject()->GetEnd());
    timeline.GetMixGroup()->AddLine()->AppendObject(std::move(song));
}

template <class Work>
void Measure(const char* name, int times, Work work)
{
    base::Stopwatch const watch;
    for (int i = 0; i < times; i++)
        work();
    std::printf("%-28s %8.3f ms\n", name, watch.Seconds() * 1000 / times);
}

std::string Save(const TimeLine& timeline)
{
    XML::XMLDocumentWrapper document;
    std::string text;
    timeline.Save(document.CreateRoot("TimeLine"));
    document.GetXml(text);
    return text;
}

}

int main()
{
    TimeLine timeline;
    Fill(timeline);
    SourceLine& line = *timeline.GetSourceLine();
    SourceLineObject* const slide = line.FindObjectAt(timeline.GetDuration() / 2, FindMode::At);
    double duration = 5000;

    Measure("change a duration", 1000, [&] { slide->SetEnd(slide->GetBegin() + (duration = 11'000 - duration)); });
    Measure("drag a transition", 1000, [&] { slide->MoveBy(slide->GetIndex() % 2 ? 1 : -1); });
    Measure("drag a slide to the front", 1000, [&] { line.InsertObject(line.GetLastObject(), 0); });
    Measure("insert and delete a slide", 1000, [&] {
        auto added = slide->Clone();
        BaseLineObject* const object = added.get();
        line.InsertObject(std::move(added), timeline.GetDuration() / 3);
        object->Delete();
    });

    std::string text;
    Measure("save", 50, [&] { text = Save(timeline); });
    Measure("load", 50, [&] {
        XML::XMLDocumentWrapper document;
        TimeLine loaded;
        if (!document.LoadXml(text) || !loaded.Load(document.GetRoot()))
            std::puts("does not load");
    });
    std::printf("%-28s %8zu bytes\n", "project text", text.size());
}
