/*
 * Checks how long the library lives, how receivers of its events can steer it, and how a clip and
 * the source under it change together. The clip tests make an edit and then compare the range on
 * the line with the range in the file, both in milliseconds. Where an edit has to be refused, the
 * text of the whole timeline is compared before and after.
 */
#include "files.h"
#include "recorder.h"
#include "text.h"

#include <gtest/gtest.h>

namespace TimeLineEditing {
namespace {

struct Resolver : IGlobalEventsReceiver {
    void ResolveSourceFile(std::string& path, SourceKind kind) override
    {
        path = kind == SourceKind::Audio ? "" : "/moved" + path;
    }
};

// Cancels for just one pair of values, so the test fails if id and percent arrive swapped.
struct Canceller : IVideoFilesCacheEventsReceiver {
    void ProcessVideoFile(int32_t id, int32_t percent, VARIANT_BOOL& cancel) override
    {
        cancel = ToVariantBool(id == 7 && percent == 50);
    }
};

}

TEST(Library, LivesAsLongAsItsUsers)
{
    EXPECT_FALSE(GetVideoFilesCache());
    {
        fakes::Library const first;
        auto* const cache = GetVideoFilesCache();
        {
            // A second user shares the running library, and its end must not stop what `first`
            // still uses.
            Init const second;
            EXPECT_EQ(GetVideoFilesCache(), cache);
        }
        EXPECT_EQ(GetVideoFilesCache(), cache);
        EXPECT_TRUE(CacheLock(cache));
    }
    EXPECT_FALSE(GetVideoFilesCache());
    HRESULT result = S_OK;
    // With no library running, opening a file fails, but a source can still be made from a given
    // range. Its duration is 0 although the range is 0 to 1, so it isn't worked out from the
    // range.
    EXPECT_FALSE(VideoSource::CreateFromFile("clip", result));
    EXPECT_EQ(result, E_FAIL);
    EXPECT_EQ(VideoSource::Create("clip", 0, 1)->GetDuration(), 0);
}

TEST(Library, SourcesMayHaveMoved)
{
    fakes::Library const library;
    Resolver resolver;
    // The dispatcher outlives this test and is given a pointer to a local, so the receiver has to
    // be taken off again before the end.
    GetGlobalEventsDispatcher()->AddReceiver(&resolver);
    // Writes a source to a node and reads it back. The single "/moved" in the result shows that
    // the path is resolved once on this way.
    auto const load = [](const Source& source) {
        XML::XMLNodeWrapper const node = XML::XMLDocumentWrapper::CreateNode("Source");
        source.Save(node);
        return Source::Load(node);
    };
    auto const video = load(*VideoSource::Create("/clip", 0, 1));
    EXPECT_EQ(dynamic_cast<VideoSource&>(*video).GetFileName(), "/moved/clip");
    auto const none = load(*AudioSource::Create("/song", 0, 1));
    EXPECT_EQ(dynamic_cast<ColorSource&>(*none).GetColor(), 0);
    GetGlobalEventsDispatcher()->RemoveReceiver(&resolver);
}

TEST(Library, OpeningAFileCanBeCancelled)
{
    VideoFilesCacheEventsDispatcher dispatcher;
    auto const sink = com::Make<VideoFilesCacheEvents>(dispatcher);
    auto const fire = [&](DISPID event) {
        VARIANT_BOOL cancel = VARIANT_FALSE;
        com::Variant const cancel_reference = com::Variant::BoolByRef(&cancel);
        // Arguments of IDispatch::Invoke stand last first, so this reads as id 7, percent 50,
        // cancel. The flag goes by reference, which lets the receiver's answer reach the local.
        VARIANT arguments[] = {cancel_reference, com::Variant::Int(50), com::Variant::Int(7)};
        DISPPARAMS packed{arguments, nullptr, 3, 0};
        HRESULT const result = sink->Invoke(event, GUID(), 0, DISPATCH_METHOD, &packed, nullptr, nullptr, nullptr);
        return std::pair(result, cancel);
    };
    EXPECT_EQ(fire(1), std::pair(S_OK, VARIANT_FALSE));
    Canceller canceller;
    dispatcher.AddReceiver(&canceller);
    EXPECT_EQ(fire(1), std::pair(S_OK, VARIANT_TRUE));
    // Event 2 is not handled, and the flag shows that the canceller wasn't asked: with the same id
    // and percent it would have set it.
    EXPECT_EQ(fire(2), std::pair(E_NOTIMPL, VARIANT_FALSE));
}

TEST(Library, SourcesTellTheirTimeline)
{
    fakes::Library const library;
    TimeLine timeline;
    Recorder recorder;
    timeline.GetSourceLine()->AppendObject(std::make_unique<SourceLineObject>(VideoSource::Create("clip", 0.5, 99.9)));
    timeline.GetEventsDispatcher()->AddReceiver(&recorder);
    auto& video = static_cast<VideoSource&>(*timeline.GetSourceLine()->GetFirstObject()->GetSource());
    // The scale is held within 0 and 100: 150 becomes 100, and the -5 below becomes 0.
    video.SetCropScale(150);
    EXPECT_EQ(video.GetCropScale(), 100);
    EXPECT_EQ(recorder.Take(), "+SourceChange -SourceChange");
    video.Clone()->GetTimeLine();
    auto const clone = video.Clone();
    static_cast<VideoSource&>(*clone).SetCropScale(-5);
    EXPECT_EQ(static_cast<VideoSource&>(*clone).GetCropScale(), 0);
    EXPECT_EQ(recorder.Take(), "");
    timeline.GetEventsDispatcher()->RemoveReceiver(&recorder);
}

TEST(Clips, StopLoopingInOneStepOrNotAtAll)
{
    fakes::Library const library;
    fakes::Files() = {{"song", {.duration = 8000}}, {"clip", {.duration = 8000}}};
    TimeLine timeline;
    MixLine& mix = *timeline.GetMixGroup()->AddLine();
    mix.AppendObject(std::make_unique<MixLineObject>(AudioSource::Create("song", 1000, 2000)));
    mix.GetFirstObject()->SetEnd(50'000);
    // Two seconds into the second pass of the file.
    mix.SplitAt(9000);
    MixLineObject& song = *mix.GetLastObject();
    // The first pass starts at 1000 in the file and runs to its end at 8000, which takes 7000. At
    // 9000 on the line the second pass is therefore 2000 in.
    EXPECT_EQ(song.GetPlayOffset(), 2000);
    // Envelope times run on through the passes: this piece starts at 1000 + 9000 = 10000, so 13000
    // is three seconds in. Without the loop it starts at 2000, and the point moves back by the
    // same 8000, to 5000.
    song.GetAudioEnvelope()->AddPoint(13'000, 1);

    Recorder recorder;
    timeline.GetEventsDispatcher()->AddReceiver(&recorder);
    song.SetLoop(false);
    std::string const told = recorder.Take();
    EXPECT_TRUE(told.starts_with("+Update ") && told.ends_with(" -Update")) << told;
    EXPECT_EQ(song.GetEnd(), 9000 + 6000);
    auto const& source = static_cast<AudioSource&>(*song.GetSource());
    EXPECT_EQ(source.GetBegin(), 2000);
    EXPECT_EQ(source.GetEnd(), 8000);
    EXPECT_EQ(song.GetAudioEnvelope()->GetPoint(0).time, 2000 + 3000) << "three seconds into the clip, as before";

    // Here the clip would be shorter than its transitions.
    SourceLine& slides = *timeline.GetSourceLine();
    // The clips are 3000 long and each later one is moved back 600 over the one before. The middle
    // clip so carries 1200 of transitions, more than the 1000 of its source.
    for (int i = 0; i < 3; i++) {
        slides.AppendObject(std::make_unique<SourceLineObject>(VideoSource::Create("clip", 0, 1000)));
        slides.GetLastObject()->SetLoop(true);
        slides.GetLastObject()->SetEnd(slides.GetLastObject()->GetBegin() + 3000);
        if (i > 0)
            slides.GetLastObject()->MoveBy(-600);
    }
    mix.SetLocked(true);
    std::string const before = Text(timeline);
    recorder.Take();
    // Two refusals for different reasons: here the transitions, and on the next line the lock of
    // the mix line.
    slides.GetNextObject(slides.GetFirstObject())->SetLoop(false);
    mix.GetFirstObject()->SetLoop(false);
    EXPECT_EQ(recorder.Take(), "");
    EXPECT_EQ(Text(timeline), before);
    timeline.GetEventsDispatcher()->RemoveReceiver(&recorder);
}

TEST(Clips, LoopOnlyWhenTheirSourceHasALength)
{
    MixLineObject song(AudioSource::Create("song", 0, 10'000));
    MixLineObject color(ColorSource::Create(1));
    EXPECT_TRUE(song.GetLoop());
    EXPECT_FALSE(color.GetLoop());
    EXPECT_TRUE(color.GetAudioEnvelope()->IsEnabled());
    song.SetEnd(50'000);
    EXPECT_EQ(song.GetEnd(), 50'000);
    EXPECT_EQ(static_cast<AudioSource*>(song.GetSource())->GetEnd(), 10'000);
    song.SetBegin(2000);
    EXPECT_EQ(song.GetLoopBegin(true), 2000);
    song.MoveBy(1500.5);
    EXPECT_EQ(song.GetBegin(), 3500);
    EXPECT_EQ(song.GetLoopBegin(true), 2000);

    // Without looping it plays once, from where it began in the loop.
    song.SetLoop(false);
    auto const& source = static_cast<AudioSource&>(*song.GetSource());
    // The file has 10'000 - 2000 = 8000 left from the place where the clip starts.
    EXPECT_EQ(song.GetEnd(), 3500 + 8000);
    EXPECT_EQ(source.GetBegin(), 2000);
    EXPECT_EQ(source.GetEnd(), 10'000);
    // Without a loop the end of the clip moves the end in the file too: 1000 on the line gives
    // 2000 + 1000.
    song.SetEnd(4500);
    EXPECT_EQ(source.GetEnd(), 3000);

    // At twice the speed a second of the clip is two of its sound, also after saving.
    Load(song, R"(<O begin="0" end="4000" speed="2" loopbegin="3001"><Source sourcetype="audio" filename="a"/></O>)");
    // With false the offset is told in the clip's time: 3001 / 2 comes out as the whole 1500. With
    // true it is in the sound's own time, where the clone must still have the exact 3001.
    EXPECT_EQ(song.GetLoopBegin(false), 1500);
    EXPECT_EQ(static_cast<MixLineObject&>(*song.Clone()).GetLoopBegin(true), 3001);
    // A speed of 0 is not taken over, so the 2 from the load before stays.
    Load(song, R"(<O speed="0"><Source sourcetype="audio" filename="a"/></O>)");
    EXPECT_EQ(song.GetSpeed(), 2);
}

}
