/*
 * Checks the XML that describes a render, mostly by exact text. Line and Slide compose project
 * XML, Load makes a timeline of it, and Written exports that timeline, parses the result and
 * returns one node of it. Times go in as milliseconds on the timeline and come out as durations,
 * offsets or times relative to their object, and most cases check this arithmetic. One test opens
 * the description as a video source and looks at its pixels, and the last one builds the
 * description of a whole converter job.
 */
#include "pictoreel/timeline/render/xml_builder.h"

#include "pictoreel/timeline/render/converter.h"
#include "tests/support/media/compositions.h"

#include <gmock/gmock.h>

namespace TimeLineEditing {
namespace {

// A timeline from the groups of a project, for PAL.
std::unique_ptr<TimeLine> Load(const std::string& groups, const std::string& attributes = "")
{
    auto timeline = std::make_unique<TimeLine>();
    XML::XMLDocumentWrapper document;
    // The attributes land on the root element; the tests use them to switch the time binding.
    EXPECT_TRUE(document.LoadXml("<TimeLine version='1' " + attributes + ">" + groups + "</TimeLine>"));
    EXPECT_TRUE(timeline->Load(document.GetRoot()));
    timeline->SetVideoFormat(media::DvdVideoFormat(media::TvSystem::Pal, 4, 3));
    timeline->SetAudioFormat(media::DvdAudioFormat());
    return timeline;
}

std::string Line(const std::string& objects)
{
    return "<Lines><Line enabled='1'><Objects>" + objects + "</Objects></Line></Lines>";
}

// The colour equals the begin time, so an expected Color="4000" names the slide that began at
// 4000. Extra content goes ahead of the source.
std::string Slide(int begin, int end, const std::string& content = "")
{
    return "<Object begin='" + std::to_string(begin) + "' end='" + std::to_string(end) + "' speed='1'>" + content +
        "<Source sourcetype='color' color='" + std::to_string(begin) + "'/></Object>";
}

// What the render description says below a path, without the serialized formats.
std::string Written(TimeLine& timeline, const std::string& path)
{
    std::string text;
    EXPECT_TRUE(timeline.ExportXml(text));
    XML::XMLDocumentWrapper document;
    EXPECT_TRUE(document.LoadXml(text));
    std::string found;
    // The path starts below the root, and the node found is written out with its own tag, so
    // expected texts include the element itself.
    document.GetRoot().SelectNode(path).GetXml(found);
    return found;
}

}

TEST(RenderXml, LaysSlidesEndToEnd)
{
    // Adjoining slides become sources with their lengths, 5000 to 9000 giving 4000. Where slides
    // overlap, both keep their full length and a VideoCompose between them carries the overlap,
    // 5000 - 4000 = 1000, with the effect ids of the earlier slide. An object of no length leaves
    // no trace, and the time before a first slide at 2000 is filled with a black source of 2000.
    struct {
        std::string slides;
        std::string expected;
    } const cases[] = {
        {Slide(0, 5000) + Slide(5000, 9000),
            R"(<ColorSource Color="0" Duration="5000"/><ColorSource Color="5000" Duration="4000"/>)"},
        {Slide(0, 5000, "<VideoCompose id='7'/><AudioCompose id='2'/>") + Slide(4000, 9000),
            R"(<ColorSource Color="0" Duration="5000"/><VideoCompose Time="1000" effectid="7" AudioEffectID="2"/>)"
            R"(<ColorSource Color="4000" Duration="5000"/>)"},
        // The clip was trimmed to nothing.
        {Slide(0, 5000) + "<Object begin='5000' end='5000'><Source sourcetype='video' filename='a'/></Object>" +
                Slide(5000, 9000),
            R"(<ColorSource Color="0" Duration="5000"/><ColorSource Color="5000" Duration="4000"/>)"},
        {Slide(2000, 3000), R"(<ColorSource Color="0" Duration="2000"/><ColorSource Color="2000" Duration="1000"/>)"},
    };
    for (auto& c : cases) {
        auto const timeline = Load("<SourceGroup enabled='1' volume='100'>" + Line(c.slides) + "</SourceGroup>");
        EXPECT_EQ(Written(*timeline, "SingleSource/VideoSources"), "<VideoSources>" + c.expected + "</VideoSources>");
    }
}

TEST(RenderXml, LetsClipsLoop)
{
    // The clip is longer than the 2000 it takes from its file, so it has to loop. The loopbegin of
    // 500 must come out as PlayOffset, with Duration still the full 9000.
    std::string const clip =
        Line("<Object begin='0' end='9000' loop='1' loopbegin='500'>"
             "<Source sourcetype='video' filename='a' sourcebegin='0' sourceend='2000'/></Object>");
    auto const timeline = Load("<SourceGroup enabled='1' volume='100'>" + clip +
        "</SourceGroup><PipGroup enabled='1'>" + clip + "</PipGroup>");
    // The same clip stands on the main line and as an overlay, and both must describe their source
    // alike.
    for (const char* path : {"SingleSource", "VideoOverlays/VideoOverlay/SingleSource"})
        EXPECT_THAT(Written(*timeline, std::string(path) + "/VideoSources"),
            testing::HasSubstr(R"(StartTime="0" EndTime="2000" Speed="1" Loop="1" PlayOffset="500" Duration="9000")"));
    EXPECT_THAT(Written(*timeline, "VideoOverlays/VideoOverlay/OverlaySetting"), testing::HasSubstr(R"(Loop="1")"));
}

TEST(RenderXml, LeavesDeletedTimesOutAndTheTimelineAlone)
{
    // The first two deletions overlap and count as one from 1000 to 2000. With 8000 to 10000 gone
    // as well, 0 to 1000 and 2000 to 8000 remain, hence the durations 1000 and 6000.
    std::string const groups = "<SourceGroup enabled='1' volume='100'>" + Line(Slide(0, 10000)) +
        "</SourceGroup><DeletionGroup enabled='1'>" +
        Line("<Object begin='1000' end='1800'/><Object begin='1500' end='2000'/><Object begin='8000' end='10000'/>") +
        "</DeletionGroup>";
    for (const char* binding : {"timebinding='0'", "timebinding='1'"}) {
        auto const timeline = Load(groups, binding);
        // The lock must not keep the deletions from being applied to the description.
        timeline->GetSourceLine()->SetLocked(true);
        EXPECT_EQ(Written(*timeline, "SingleSource/VideoSources"),
            R"(<VideoSources><ColorSource Color="0" Duration="1000"/><ColorSource Color="0" Duration="6000"/></VideoSources>)");
        // Only the description is cut in two; the line still holds its single slide.
        EXPECT_EQ(timeline->GetSourceLine()->GetObjectCount(), 1);
        // With the deletion line disabled the full 10000 come back, which also shows that the
        // first export did not shorten the slide.
        timeline->GetDeletionLine()->SetEnabled(false);
        EXPECT_EQ(Written(*timeline, "SingleSource/VideoSources"),
            R"(<VideoSources><ColorSource Color="0" Duration="10000"/></VideoSources>)");
    }
}

TEST(RenderXml, PutsWhatAMaskLeavesOutBackAfterItsEffect)
{
    // The second effect is disabled and must add nothing to the description.
    auto const timeline = Load("<VideoEffectGroup enabled='1'>" +
        Line("<Object begin='2000' end='6000'><Effects>"
             "<Effect id='100' begin='0.25' end='0.75' fadein='0.5' fadeout='0.5' enabled='1'>"
             "<Mask type='1'><Rect left='0.1' top='0.1' right='0.9' bottom='0.9'/></Mask></Effect>"
             "<Effect id='101' enabled='0'/></Effects></Object>") +
        "</VideoEffectGroup>");
    // The effect runs from 0.25 to 0.75 of an object lying at 2000 to 6000, that is from 3000 to
    // 5000, and each fade takes half of that.
    std::string const timing = R"(<timeline begin="3000" end="5000" fadein="1000" fadeout="1000"/>)";
    // The order matters: the picture is copied to index 10, the effect changes index 0, the masked
    // copy brings back from index 10 what the effect should not have touched, and then index 10 is
    // cleared. The copies need the same timing as the effect, or they would act while it does not.
    EXPECT_EQ(Written(*timeline, "SingleSource/VideoTransforms"),
        "<VideoTransforms><ImageCopy index-from=\"0\" index-to=\"10\">" + timing +
            "</ImageCopy><ImageTransform-AdjustBrightness>" + timing +
            "</ImageTransform-AdjustBrightness><ImageCopy index-from=\"10\" index-to=\"0\" metric=\"3\" "
            "mask-type=\"3\" "
            "mask-points=\"0.100000 0.100000 0.900000 0.900000\">" +
            timing + "</ImageCopy><ImageClear index=\"10\"/></VideoTransforms>");
}

TEST(RenderXml, WritesMusicWithItsVolume)
{
    // Loopbegin becomes the PlayOffset of 1000 and is taken off the envelope times, so the points
    // at 1000 and 2000 are written as 0 and 1000. The values are doubled into percent: 0.5 is 100,
    // the unchanged loudness, and 1 is 200.
    std::string const clip =
        "<Object begin='2000' end='62000' speed='1' loop='1' loopbegin='1000' mute='0'>"
        "<AudioEnvelope type='2' enabled='1'><Points><Point time='1000' value='0.5'/><Point time='2000' value='1'/>"
        "</Points></AudioEnvelope><Source sourcetype='audio' filename='/no/tune.ogg'/></Object>";
    auto const timeline = Load("<MixGroup enabled='1' volume='50'>" + Line(clip) + "</MixGroup>");
    EXPECT_EQ(Written(*timeline, "AudioOverlays/AudioSources"),
        R"(<AudioSources><AudioSource StartTime="2000" Duration="60000">)"
        R"(<Source FilePath="/no/tune.ogg" PlayOffset="1000" Speed="1"/>)"
        R"(<AudioTransforms><AudioTransform-Envelope TimeArray="0.000000 1000.000000 " )"
        R"(pcAmplifyArray="100.000000 200.000000 " SplineType="1" Duration="60000">)"
        R"(<timeline begin="0" end="60000" fadein="0" fadeout="0"/></AudioTransform-Envelope></AudioTransforms>)"
        R"(</AudioSource></AudioSources>)");
    // The group's volume is written once for all its clips, outside AudioSources. The number is 20
    // * ln(0.5), with the natural logarithm, for a volume of 50.
    EXPECT_THAT(Written(*timeline, "AudioOverlays/AudioTransforms"), testing::HasSubstr("dbAmplify=\"-13.86294361"));
    // There is no source group here, so the filler has to last to 2000 + 60000 = 62000.
    EXPECT_EQ(Written(*timeline, "SingleSource/VideoSources"),
        R"(<VideoSources><ColorSource Color="0" Duration="62000"/></VideoSources>)")
        << "the screen stays black until the music ends";
}

TEST(RenderXml, SendsAnOverlayAlongItsPath)
{
    // Curve times count from the start of the overlay, which lasts 4000, so a point at 0.5 is at
    // 2000. Positions are scaled to 720 by 576: 0.5 and 0.25 give 360 and 144. The path is held to
    // both ends by repeating the nearest point, so one point in the middle becomes three, joined
    // by two Bezier segments of 3 * 2 + 1 = 7 coordinates. Without points the overlay sits in the
    // middle at half size. The blanks inside the attributes are part of the compared text.
    struct {
        std::string points;
        std::string expected;
    } const cases[] = {
        {"<Point time='0.5' x='0.5' y='0.25' scale='0.75' angle='30'/>",
            R"(<CubicBezierCurve Time="0.000000 2000.000000 4000.000000" )"
            R"(Points="360 144 360 144 360 144 360 144 360 144 360 144 360 144"/>)"
            R"(<Rotate Units="0.000000 30.000000 2000.000000 30.000000 4000.000000 30.000000"/>)"
            R"(<Scale Units="0.000000 0.750000 2000.000000 0.750000 4000.000000 0.750000"/>)"},
        {"<Point time='0' x='0.5' y='0.25' scale='0.75' angle='30'/>",
            R"(<CubicBezierCurve Time=" 0.000000 4000.000000" Points=" 360 144 360 144 360 144 360 144"/>)"
            R"(<Rotate Units=" 0.000000 30.000000 4000.000000 30.000000"/>)"
            R"(<Scale Units=" 0.000000 0.750000 4000.000000 0.750000"/>)"},
        {"",
            R"(<CubicBezierCurve Time="0.000000 4000.000000" Points=" 360 288 360 288 360 288 360 288"/>)"
            R"(<Rotate Units="0.000000 0.000000 4000.000000 0.000000"/>)"
            R"(<Scale Units="0.000000 0.500000 4000.000000 0.500000"/>)"},
    };
    for (auto& c : cases) {
        auto const timeline = Load("<PipGroup enabled='1' volume='80'>" +
            Line("<Object begin='1000' end='5000' speed='1'><Source sourcetype='color' color='255'/>"
                 "<Trajectory type='1' aspect='1.3333333333333333'><Points>" +
                c.points + "</Points></Trajectory></Object>") +
            "</PipGroup>");
        EXPECT_EQ(Written(*timeline, "VideoOverlays/VideoOverlay/OverlaySetting"),
            R"(<OverlaySetting StartTime="1000" EndTime="5000" AudioWeight="80">)"
            R"(<AlphaTransparency>255</AlphaTransparency>)" +
                c.expected + "</OverlaySetting>");
    }
}

TEST(RenderXml, DrawsAnOverlayOnceWhereADeletionCutsIt)
{
    // At 40 ms a picture, 200 falls on a picture boundary and 210 between two pictures, where the
    // parts on both sides of the cut could meet in one picture.
    for (std::string const cut : {"200", "210"}) {
        auto const timeline = Load("<SourceGroup enabled='1' volume='100'>" + Line(Slide(0, 1000)) +
                "</SourceGroup><DeletionGroup enabled='1'>" + Line("<Object begin='" + cut + "' end='800'/>") +
                "</DeletionGroup><PipGroup enabled='1' volume='100'>" +
                Line("<Object begin='0' end='1000' speed='1'><Source sourcetype='color' color='16777215'/>"
                     "<Transparency value='128'/></Object>") +
                "</PipGroup>",
            "timebinding='1'");
        std::string text;
        ASSERT_TRUE(timeline->ExportXml(text));
        auto const source = com::Create<CKIVXMLMultiVideoSourceClass>().As<IKIVXMLVideoSource>();
        ASSERT_EQ(Open(source, text), S_OK);
        std::vector<int> grays;
        // White at 128 of 255 over black gives 128. If both parts of the cut overlay were drawn
        // into one picture, the second would lift that to about 192.
        for (const Frame& frame : ReadAllFrames(source))
            grays.push_back(ColorAt(frame, 360, 288) & 0xFF);
        // About 400 ms remain, which is 10 pictures. The size is checked because Each also holds
        // for an empty list.
        EXPECT_THAT(grays, testing::AllOf(testing::SizeIs(testing::Ge(10)), testing::Each(128))) << cut;
    }
}

TEST(RenderXml, ShowsAClipAlone)
{
    auto const timeline = Load("<SourceGroup enabled='1' volume='100'>" + Line(Slide(0, 5000) + Slide(4000, 9000)) +
        "</SourceGroup><PipGroup enabled='1'>" + Line(Slide(0, 9000)) + "</PipGroup>");
    std::string text;
    // The second slide overlaps the first and has an overlay above it. Its own export must start
    // with its full 5000, with no filler for the 4000 before it, no transition and no overlay.
    IXmlExporter& clip = *timeline->GetSourceLine()->GetLastObject();
    ASSERT_TRUE(clip.ExportXml(text));
    EXPECT_THAT(text,
        testing::StartsWith(R"(<MultiSource><SingleSource><VideoSources><ColorSource Color="4000" Duration="5000"/>)"
                            R"(</VideoSources><DestinationFormat>)"));
    EXPECT_THAT(text, testing::Not(testing::HasSubstr("VideoOverlays")));

    // A failed export must leave the caller's string as it was.
    std::string const before = text;
    EXPECT_FALSE(SourceLineObject().ExportXml(text)) << "it has no source";
    EXPECT_EQ(text, before);
}

TEST(RenderXml, TellsADvdItsTitleSetAndChapters)
{
    auto const timeline = Load("<SourceGroup enabled='1' volume='100'>" + Line(Slide(0, 10000)) +
        "</SourceGroup><DeletionGroup enabled='1'>" +
        Line("<Object begin='2000' end='4000'/><Object begin='2500' end='3500'/>") + "</DeletionGroup>");
    // The converter is given a bare pointer, so the timeline is declared first and outlives it.
    Converter job(timeline.get());
    job.SetDestination("/disc/");
    job.SetFileType(11);
    job.SetTitlesetNumber(2);
    job.SetThreadType(3);
    // The second deletion lies inside the first, so 2000 is removed in all and not 3000. The
    // chapter at 1000 stays, the one at 3000 lies in deleted time and is dropped, and 5000 and
    // 9000 move to 3000 and 7000.
    for (double time : {1000, 3000, 5000, 9000})
        job.GetChapters()->Add()->SetTime(time);

    std::string text;
    ASSERT_TRUE(XMLBuilder().BuildConverterXml(&job, text));
    // The thread type set above is 3, yet the description is expected to carry -1.
    EXPECT_THAT(text, testing::StartsWith(R"(<VideoConverter ThreadType="-1" ThreadPriority="0"><MultiSource>)"));
    EXPECT_THAT(text,
        testing::HasSubstr(R"(<DVDParam><Params PrepareDVDFolder="1"/><Titleset TitlesetNumber="2"/><Chapters>)"
                           R"(<Chapter TimeStamp="1000"/><Chapter TimeStamp="3000"/><Chapter TimeStamp="7000"/>)"
                           R"(</Chapters></DVDParam>)"));
}

}
