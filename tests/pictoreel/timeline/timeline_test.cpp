/*
 * Checks whole timelines: how they start, how they survive saving and loading, how edits move
 * lines and markers, and how the time needed grows with size. Fill puts something into the parts
 * of a timeline, and Text and Load turn objects into XML and back, so two states are compared as
 * text. The timing helpers return processor time for a given count. Their tests compare two counts
 * with each other instead of with a fixed limit, so the speed of the machine matters little.
 */
#include "files.h"
#include "text.h"

#include <clocale>
#include <ctime>
#include <gmock/gmock.h>
#include <random>

namespace TimeLineEditing {
namespace {

// One of everything.
void Fill(TimeLine& timeline)
{
    // The name holds what XML has to escape. The line break must be written as a character
    // reference, because a parser turns a bare one in an attribute into a space.
    auto slide = std::make_unique<SourceLineObject>(ImageSource::Create("/Фото/« été & <夏> »\n.jpg", 4000, 3000));
    slide->SetEnd(5000);
    static_cast<ImageSource*>(slide->GetSource())->SetRect({10.5, 0, 2000, 1500});
    slide->GetVideoEffects()->Add()->SetProperty("Angle", com::Variant::Double(0.1));
    timeline.GetSourceLine()->AppendObject(std::move(slide));
    timeline.GetSourceLine()->AppendObject(
        std::make_unique<SourceLineObject>(VideoSource::Create("/клип.mpg", 500, 9000)));
    // The clip was appended at 5000, where the slide ends. Moved to 4000, it overlaps the slide by
    // 1000.
    timeline.GetSourceLine()->GetLastObject()->MoveBy(-1000);
    timeline.GetSourceLine()->SetVolume(80);
    // The music ends at 60'000, later than the slides, so it sets the duration that the saving
    // test expects.
    timeline.GetMixGroup()->AddLine()->AppendObject(
        std::make_unique<MixLineObject>(AudioSource::Create("/music.mp3", 0, 60'000)));
    timeline.GetPipGroup()->AddLine()->AppendObject(std::make_unique<PipLineObject>(ColorSource::Create(-1)));
    timeline.GetTextGroup()->AddLine()->AppendObject(std::make_unique<EffectLineObject>());
    timeline.GetDeletionLine()->AppendObject(std::make_unique<DeletionLineObject>());
    // This ends far behind the music, so a duration that counted deletions would come out as
    // 99'000.
    timeline.GetDeletionLine()->GetFirstObject()->SetEnd(99'000);
    timeline.GetMarkers()->AddMarker()->SetTime(2500);
    timeline.SetVideoFormat(media::DvdVideoFormat(media::TvSystem::Ntsc, 16, 9));
    timeline.SetAudioFormat(media::DvdAudioFormat());
    // A new timeline has binding on and resize type 1. Other values are set here, so that a load
    // that loses them is noticed.
    timeline.SetTimeBinding(false);
    timeline.SetResizeType(3);
}

}

TEST(WholeTimeLine, BeginsWithItsTwoMainLines)
{
    TimeLine timeline;
    EXPECT_TRUE(timeline.GetSourceLine()->IsEmpty());
    EXPECT_TRUE(timeline.GetDeletionLine()->IsEmpty());
    EXPECT_EQ(timeline.GetMixGroup()->GetLineCount(), 0);
    EXPECT_TRUE(timeline.GetTimeBinding());
    EXPECT_EQ(timeline.GetResizeType(), 1);
    EXPECT_EQ(timeline.GetDuration(), 0);
    EXPECT_FALSE(timeline.GetVideoFormat());
}

TEST(WholeTimeLine, IsTheSameAfterSavingAndLoading)
{
    fakes::Library const library;
    TimeLine timeline;
    Fill(timeline);
    EXPECT_EQ(timeline.GetDuration(), 60'000); // deletions do not count
    std::string const text = Text(timeline);
    EXPECT_THAT(text, testing::HasSubstr("<VideoFormat "));
    EXPECT_THAT(text, testing::EndsWith("</node>"));

    // A toolkit may have switched the process to decimal commas; where this language is not installed, nothing changes.
    setlocale(LC_ALL, "de_DE.UTF-8");
    TimeLine loaded;
    EXPECT_TRUE(Load(loaded, text));
    // The same text means that nothing was lost on the way in or out. Fractions such as 10.5 and
    // 0.1 would show a decimal comma slipping in.
    EXPECT_EQ(Text(loaded), text);
    EXPECT_EQ(Text(*loaded.Clone()), text);
    // The locale belongs to the whole process, so it is set back for the tests that follow.
    setlocale(LC_ALL, "C");

    // Loading replaces what was there.
    EXPECT_TRUE(Load(loaded, Text(TimeLine())));
    EXPECT_EQ(Text(loaded), Text(TimeLine()));

    XML::XMLDocumentWrapper document;
    EXPECT_TRUE(timeline.Save(document.CreateRoot("TimeLine")));
    EXPECT_EQ(XML::GetStringAttribute(document.GetRoot(), "version", ""), "1");
}

TEST(WholeTimeLine, TakesWhatAnIncompleteProjectSays)
{
    TimeLine timeline;
    Fill(timeline);
    // The timeline is filled first, so old contents that outlive the load would show. The volume
    // is not a number and falls back to 100, the empty second line is dropped, and an empty
    // VideoFormat gives no format. Groups and markers that the text does not mention end up empty.
    EXPECT_TRUE(Load(timeline, R"(<TimeLine resizetype="2"><SourceGroup volume="loud" enabled="0"><Lines>
        <Line><Objects><Object end="10"><Source sourcetype="color"/></Object></Objects></Line><Line/>
        </Lines></SourceGroup><VideoFormat/></TimeLine>)"));
    EXPECT_EQ(Ranges(*timeline.GetSourceLine()), "0-10");
    EXPECT_EQ(timeline.GetSourceLine()->GetVolume(), 100);
    EXPECT_EQ(timeline.GetSourceLine()->GetGroup()->GetLineCount(), 1);
    EXPECT_EQ(timeline.GetMixGroup()->GetLineCount(), 0);
    EXPECT_EQ(timeline.GetMarkers()->GetCount(), 0);
    EXPECT_FALSE(timeline.GetVideoFormat());
    EXPECT_EQ(timeline.GetResizeType(), 2);
    // The text says nothing of the binding, and it is off here, although a new timeline starts
    // with it on.
    EXPECT_FALSE(timeline.GetTimeBinding());
    // An empty node is refused, while an incomplete project is not.
    EXPECT_FALSE(timeline.Load({}));
}

// A project file may have been damaged, or made to do harm.
TEST(WholeTimeLine, SurvivesAnyProject)
{
    fakes::Library const library;
    TimeLine original;
    Fill(original);
    std::string const text = Text(original);
    // None of these holds a quote or an angle bracket, so the damaged text is still well-formed
    // XML and Load has to accept it. They cover empty, negative, huge, tiny and non-finite
    // numbers, plain words and a line break.
    constexpr const char* kValues[] = {"", "-1", "1e308", "-1e308", "nan", "inf", "0", "99999999999999999999", "1e-300",
        "12.5", "video", "&#10;", "x"};
    // The seed is fixed, so every run damages the text in the same way and a failure can be
    // repeated.
    std::mt19937 random(1);
    for (int round = 0; round < 2000; round++) {
        std::string damaged = text;
        // The count starts at 0 to 7 and includes zero, which makes one to eight tries.
        for (int i = random() % 8; i >= 0; i--) {
            // The search starts at a random place and may find no attribute behind it; that try
            // then changes nothing. In a="12" the match is at 1, the value starts at 3 and its
            // closing quote is at 5, so 5 - 1 - 2 = 2 characters are replaced.
            size_t const value = damaged.find("=\"", random() % damaged.size());
            if (value != damaged.npos)
                damaged.replace(
                    value + 2, damaged.find('"', value + 2) - value - 2, kValues[random() % std::size(kValues)]);
        }
        TimeLine timeline;
        ASSERT_TRUE(Load(timeline, damaged));
        // Loading may correct damaged values, so this text need not equal the damaged one. Loading
        // it once more must change nothing further.
        std::string const saved = Text(timeline);
        TimeLine again;
        ASSERT_TRUE(Load(again, saved));
        ASSERT_EQ(Text(again), saved) << damaged;

        // The results of these edits are not checked, because they depend on the damage. The calls
        // only have to come to an end without a crash.
        SourceLine& slides = *timeline.GetSourceLine();
        slides.RemoveTime(1000, 3000);
        // The damage may have left the line without slides.
        if (SourceLineObject* const slide = slides.GetFirstObject()) {
            slide->SetEnd(3000);
            slide->MoveBy(5000);
            slide->GetSource()->Clone();
        }
        slides.SplitAt(2000);
        timeline.GetMixGroup()->InsertTime(0, 100);
        timeline.GetDuration();
    }
}

// Loads so many objects, markers and points, the last ones first; gives the processor's time.
double LoadingTime(int count)
{
    // Counting down gives each new item an earlier time than those before it, the worst order for
    // a list that searches from its end.
    std::string objects, markers, points;
    for (int i = count; i > 0; i--) {
        std::string const time = std::to_string(i);
        markers += "<M time='" + time + "'/>";
        points += "<P time='" + time + "'/>";
        objects += "<O begin='" + time + "'><Source sourcetype='color'/></O>";
    }
    std::string const project =
        "<T><SourceGroup><Lines><Line><Objects><Object><Source sourcetype='color'/><AudioEnvelope><Points>" + points +
        "</Points></AudioEnvelope></Object>" + objects + "</Objects></Line></Lines></SourceGroup><Markers>" + markers +
        "</Markers></T>";
    TimeLine timeline;
    // The text is built before the clock starts, so only loading is measured.
    auto const begin = std::clock();
    EXPECT_TRUE(Load(timeline, project));
    auto const end = std::clock();
    EXPECT_EQ(timeline.GetMarkers()->GetCount(), count);
    // The object that carries the envelope comes on top of the counted ones.
    EXPECT_EQ(timeline.GetSourceLine()->GetObjectCount(), count + 1);
    return double(end - begin) / CLOCKS_PER_SEC;
}

// Ten times as much may take a little longer than ten times, but not a hundred times.
TEST(WholeTimeLine, AHugeProjectLoadsInTime)
{
    // Steady cost per item would give a factor of 10, sorting about 12.5, and comparing each item
    // with all others 100. The limit of 40 lies between, with room for noise.
    EXPECT_LT(LoadingTime(100'000), 40 * LoadingTime(10'000));
}

// Appends so many slides, each with a transition and a text; gives the processor's time.
double AppendingTime(int count)
{
    TimeLine timeline;
    SourceLine& slides = *timeline.GetSourceLine();
    EffectLine& texts = *timeline.GetTextGroup()->AddLine();
    auto const begin = std::clock();
    for (int i = 0; i < count; i++) {
        slides.AppendObject(std::make_unique<SourceLineObject>(ColorSource::Create(i)));
        // A slide starts where the last one ends and then moves back by 1000. The first lies at
        // 0-5000, the second goes from 5000-10000 to 4000-9000, so slides begin 4000 apart, in
        // step with the texts.
        slides.GetLastObject()->SetEnd(slides.GetLastObject()->GetBegin() + 5000);
        if (i > 0)
            slides.GetLastObject()->MoveBy(-1000);
        texts.AppendObject(std::make_unique<EffectLineObject>());
        texts.GetLastObject()->SetEnd(i * 4000 + 4000);
    }
    auto const end = std::clock();
    EXPECT_EQ(slides.GetLastObject()->GetBegin(), (count - 1) * 4000);
    return double(end - begin) / CLOCKS_PER_SEC;
}

TEST(WholeTimeLine, AppendingCostsTheSameAtAnyLength)
{
    AppendingTime(60'000); // memory that the system hands out for the first time costs more
    // Four times as many slides take about 4 times as long if each costs the same, and 16 times if
    // each walks the whole line. The limit of 10 lies between.
    EXPECT_LT(AppendingTime(60'000), 10 * AppendingTime(15'000));
}

// Moves so many markers with the slides, there and back; gives the processor's time.
double BindingTime(int count)
{
    TimeLine timeline;
    MarkerList& markers = *timeline.GetMarkers();
    // The latest markers come first, and halving the number gives pairs with the same time: 3 and
    // 2 both give 1001.
    for (int i = count; i > 0; i--)
        markers.AddMarker()->SetTime(1000 + i / 2);
    auto const begin = std::clock();
    // All markers lie at 1000 or later, so they all move to 2000 and beyond. The removed stretch
    // from 500 to 1500 then holds none of them, and they come back without loss.
    markers.InsertTime(500, 1000);
    markers.RemoveTime(500, 1000);
    auto const end = std::clock();
    EXPECT_EQ(markers.GetMarker(0)->GetTime(), 1000);
    return double(end - begin) / CLOCKS_PER_SEC;
}

TEST(WholeTimeLine, MarkersFollowTheSlidesInTime)
{
    EXPECT_LT(BindingTime(100'000), 40 * BindingTime(10'000));
}

TEST(Groups, KeepTheirLinesInOrder)
{
    TimeLine timeline;
    MixLinesGroup& group = *timeline.GetMixGroup();
    // The elements of a braced list are evaluated from left to right, so the third line is put in
    // front of two existing ones and pushes them to 1 and 2.
    MixLine* const lines[] = {group.AddLine(), group.AddLine(), group.InsertLine(0)};
    auto const order = [&] {
        return std::vector<int>{lines[0]->GetIndex(), lines[1]->GetIndex(), lines[2]->GetIndex()};
    };
    EXPECT_THAT(order(), testing::ElementsAre(1, 2, 0));
    group.MoveLine(0, 2);
    EXPECT_THAT(order(), testing::ElementsAre(0, 1, 2));
    group.ExchangeLines(0, 2);
    group.ExchangeLines(0, 3);
    EXPECT_THAT(order(), testing::ElementsAre(2, 1, 0));
    EXPECT_EQ(group.InsertLine(9), nullptr);

    group.SetVolume(50);
    group.SetEnabled(false);
    lines[1]->Delete();
    EXPECT_EQ(group.GetLineCount(), 2);
    group.Reset();
    EXPECT_EQ(group.GetLineCount(), 0);
    EXPECT_EQ(group.GetVolume(), 100);
    EXPECT_TRUE(group.IsEnabled());
}

TEST(Groups, KeepTheirMainLineInFront)
{
    TimeLine timeline;
    SourceLine& slides = *timeline.GetSourceLine();
    BaseGroup& group = *slides.GetGroup();
    slides.AppendObject(std::make_unique<SourceLineObject>(ColorSource::Create(1)));
    group.AddLine();
    // None of the calls up to the checks may remove the main line, empty it or move it from index
    // 0, whichever side of the exchange names it.
    slides.Delete();
    EXPECT_FALSE(group.RemoveLine(&slides));
    EXPECT_FALSE(group.InsertLine(0));
    group.MoveLine(0, 1);
    group.MoveLine(1, 0);
    group.ExchangeLines(1, 0);
    EXPECT_EQ(timeline.GetSourceLine(), &slides);
    EXPECT_EQ(slides.GetObjectCount(), 1);

    std::string const text = Text(group);
    // Reset drops the added line but only empties the main one. The object itself stays, so
    // pointers to it remain valid here and after the load below.
    group.Reset();
    EXPECT_EQ(group.GetLineCount(), 1);
    EXPECT_TRUE(slides.IsEmpty());
    Load(group, text);
    EXPECT_EQ(Text(group), text);
    EXPECT_EQ(timeline.GetSourceLine(), &slides);
}

TEST(Markers, StayInOrder)
{
    TimeLine timeline;
    MarkerList& markers = *timeline.GetMarkers();
    auto const times = [&] {
        std::vector<double> all;
        for (int i = 0; i < markers.GetCount(); i++)
            all.push_back(markers.GetMarker(i)->GetTime());
        return all;
    };
    // Times are cut to whole numbers and do not go below zero: 5000.9 becomes 5000 and -5 becomes
    // 0. Each marker moves to its place as its time is set.
    for (double time : {5000.9, 1000.0, 3000.0, -5.0})
        markers.AddMarker()->SetTime(time);
    EXPECT_THAT(times(), testing::ElementsAre(0, 1000, 3000, 5000));
    // A marker exactly at the insertion point moves too, so 3000 becomes 3500.
    markers.InsertTime(3000, 500);
    EXPECT_THAT(times(), testing::ElementsAre(0, 1000, 3500, 5500));
    // This cuts 2000 to 4000. The marker at 3500 goes, and 5500 becomes 3500.
    markers.RemoveTime(2000, 2000);
    EXPECT_THAT(times(), testing::ElementsAre(0, 1000, 3500));
    // A negative length moves markers back: 3500 becomes 500 and passes the one at 1000, so the
    // order has to be restored.
    markers.InsertTime(3500, -3000);
    EXPECT_THAT(times(), testing::ElementsAre(0, 500, 1000));
    // A negative removal moves markers later. 500 and 1000 each gain 500, although 500 lies before
    // 700, while 0 stays.
    markers.RemoveTime(700, -500);
    EXPECT_THAT(times(), testing::ElementsAre(0, 1000, 1500));
    Marker* const first = markers.GetMarker(0);
    // The marker goes behind the one that already has this time, and the pointer to it stays
    // valid.
    first->SetTime(1000);
    EXPECT_EQ(markers.IndexOf(first), 1);
    markers.DeleteMarker(7);

    // Element names do not matter, and a marker without a time lands at 0. Markers with equal
    // times keep the order of the text, which the positions of "a" and "b" confirm.
    Load(markers, R"(<M><x time="5000"/><x time="1000" data="a"/><x time="1000" data="b"/><x/></M>)");
    EXPECT_THAT(times(), testing::ElementsAre(0, 1000, 1000, 5000));
    std::string const text = Text(markers);
    EXPECT_LT(text.find("\"a\""), text.find("\"b\""));
    Load(markers, text);
    EXPECT_EQ(Text(markers), text);
}

}
