/*
 * Opens whole compositions, with overlays, music and additional sound tracks around a main one,
 * and compares their frames and samples with computed ones. The fake files make this possible:
 * FakeColor gives the colour of a picture by its number and FakeSample the value of a sample by
 * its place, so what is read tells which part of a file it came from. Times are in milliseconds
 * and places in samples, 48 to the millisecond. Other tests check which documents are refused,
 * which a source accepts on reopening and which settings it takes.
 */
#include "tests/support/media/compositions.h"
#include "tests/support/media/fake_video_file.h"

#include <gmock/gmock.h>

namespace {

// The expected result is checked here, so tests of refusals need no more than a call.
ComPtr<IKIVXMLVideoSource> Multi(const std::string& xml, HRESULT expected = S_OK)
{
    auto const source = com::Create<CKIVXMLMultiVideoSourceClass>();
    EXPECT_EQ(Open(source, xml), expected);
    return source;
}

std::string Overlay(const std::string& single_source, const std::string& setting)
{
    // An overlay of 16 by 8 centred on 16, 8 covers 8 to 24 across and 4 to 12 down, which leaves
    // the corner of the main picture free.
    return "<VideoOverlays><VideoOverlay>" + single_source + "<OverlaySetting " + setting +
        "><centerx>16</centerx><centery>8</centery></OverlaySetting></VideoOverlay></VideoOverlays>";
}

std::string Music(const std::string& song, double duration)
{
    return "<AudioOverlays><DestinationFormat>" + media::FormatToXml(media::DvdAudioFormat().Get(), "AudioFormat") +
        "</DestinationFormat><AudioSources OverflowCorrection=\"0\"><AudioSource StartTime=\"0\" Duration=\"" +
        base::ToText(duration) + "\"><Source FilePath=\"" + song + "\"/></AudioSource></AudioSources></AudioOverlays>";
}

}

TEST(MultiSource, LaysOverlaysOverTheirSpanOfTheMainPicture)
{
    TemporaryFolder const folder;
    std::string const clip = WriteFakeFile(folder / "clip", 25, 1000, 1000);
    std::string const main = SingleSource(ColorItem(0x0000FF, 4000));
    std::string const over = SingleSource(ClipItem(clip), {25, 16, 8});
    // The overlay lasts a second and starts at 1000 ms; an EndTime of 0 sets no earlier end. A
    // frame exactly on its end, at 2000 ms, still shows its last picture, 24. When looping, the
    // frame at 3000 ms shows 24 again instead of 0, and the rounds go on to the end of the main
    // picture.
    struct {
        const char* setting;
        std::vector<int> shown; // the overlay's picture at every half second, -1 for none
    } const cases[] = {
        {"StartTime=\"1000\" EndTime=\"0\"", {-1, -1, 0, 13, 24, -1, -1, -1}},
        {"StartTime=\"1000\" EndTime=\"0\" Loop=\"1\"", {-1, -1, 0, 13, 24, 13, 24, 13}},
    };
    for (auto& c : cases) {
        auto const frames = ReadAllFrames(Multi(MultiSource(main, Overlay(over, c.setting))));
        ASSERT_EQ(frames.size(), 100u);
        for (size_t i = 0; i < c.shown.size(); i++) {
            // Half a second is 12.5 frames. The odd steps are rounded up, so the frames looked at
            // are 0, 13, 25, 38, 50, 63, 75 and 88.
            auto const& frame = frames[i * 25 / 2 + i % 2];
            EXPECT_EQ(Color(frame), c.shown[i] < 0 ? kRed : FakeColor(c.shown[i])) << c.setting << i;
            EXPECT_EQ(ColorAt(frame, 0, 0), kRed);
        }
    }
}

TEST(MultiSource, MixesTheSoundOfOverlaysWithoutGaps)
{
    TemporaryFolder const folder;
    // Two pieces of one file, so that blocks end inside the overlay's composition.
    std::string const clip = WriteFakeFile(folder / "clip", 25, 2000, 2000);
    std::string const over = SingleSource(
        ClipItem(clip, "StartTime=\"0\" EndTime=\"610.5\"") + ClipItem(clip, "StartTime=\"610.5\" EndTime=\"1000\""),
        {25, 16, 8});
    // The main items are silent and meet at 1700 ms, at neither an end of the overlay's rounds nor
    // a seam of its pieces, so blocks have to be put together across seams at different places.
    auto const source = Multi(MultiSource(SingleSource(ColorItem(0, 1700) + ColorItem(1, 2300)),
        Overlay(over, "StartTime=\"500\" EndTime=\"3500\" Loop=\"1\" AudioWeight=\"50\"")));

    // The overlay plays from 500 to 3500 ms and repeats each 48000 samples. A weight of 50 halves
    // it: the sample at 1600 ms is half of the file's sample at 100 ms.
    auto const expected = [](int64_t place) {
        bool const plays = place >= 500 * 48 && place < 3500 * 48;
        return plays ? FakeSample((place - 500 * 48) % 48000) / 2 : 0;
    };
    // The last block may reach beyond the end asked for; its samples are compared all the same.
    // Blocks are not expected to have a certain length, only to follow on from each other.
    auto const check = [&](double begin, double end) {
        auto place = static_cast<int64_t>(begin * 48);
        while (place < end * 48) {
            auto const block = ReadSound(source, 1000 / 29.97);
            ASSERT_TRUE(block) << place;
            auto const* const samples = reinterpret_cast<const int16_t*>(block->Samples());
            for (int i = 0; i < block->SampleCount(); i++, place++)
                ASSERT_NEAR(samples[i * 2], expected(place), 1) << place;
        }
    };
    check(0, 4000);
    // The loop above stops only when the place has reached 4000 ms, so this shows that nothing
    // comes after that.
    EXPECT_EQ(ReadSound(source, 40), nullptr);
    // These times lie in the third round of the loop, before the overlay, and 20 and 10 ms before
    // its beginning and its end, so the last two cross an edge while reading.
    for (double const time : {2750.0, 100.0, 480.0, 3490.0}) {
        ASSERT_EQ(source->Seek(time), S_OK);
        check(time, time + 100);
    }
    // Skipping counts from the place that was sought: 1000 + 100 gives 1100 ms.
    ASSERT_EQ(source->Seek(1000), S_OK);
    ASSERT_EQ(source->SkipAudio(100), S_OK);
    check(1100, 1200);
}

TEST(MultiSource, MusicRunsOnUnderTheSlides)
{
    TemporaryFolder const folder;
    std::string const song = WriteFakeFile(folder / "song", 25, 0, 60000);
    std::string slides;
    // A slide of 1234.56 ms is 59258.88 samples long. If each slide were rounded for itself, the
    // music would slip a little at every one of the 20 seams.
    for (int i = 0; i < 20; i++)
        slides += ColorItem(i, 1234.56);
    auto const source = Multi(MultiSource(SingleSource(slides, {29.97}), Music(song, 60000)));
    for (double const start : {0.0, 7777.0}) {
        ASSERT_EQ(source->Seek(start), S_OK);
        // The second start lies in the middle of a slide, so the music must be found from the time
        // in the whole composition, not from that in the slide.
        auto place = static_cast<int64_t>(start * 48);
        while (auto const block = ReadSound(source, 1000 / 29.97)) {
            ASSERT_NEAR(block->TimeStamp(), place / 48.0, 0.1);
            auto const* const samples = reinterpret_cast<const int16_t*>(block->Samples());
            for (int i = 0; i < block->SampleCount(); i++, place++)
                ASSERT_NEAR(samples[i * 2], FakeSample(place), 1) << place;
        }
        // The song is longer than the slides, and the sound stops with them at 24691.2 ms.
        EXPECT_NEAR(place / 48.0, 20 * 1234.56, 1);
    }
}

TEST(MultiSource, ReopensWithOtherTransformsOnly)
{
    auto const brighter = [](const char* value) {
        return std::string("<VideoTransforms><ImageTransform-AdjustBrightness value=\"") + value +
            "\"><timeline begin=\"0\" end=\"9000\" fadein=\"0\" fadeout=\"0\"/></ImageTransform-AdjustBrightness>"
            "</VideoTransforms>";
    };
    // The length of the first item and its transforms can be varied separately, since only a
    // change of transforms may be taken over by an open source.
    auto const document = [&](double duration, const std::string& transforms) {
        return MultiSource(SingleSource(ColorItem(0x404040, duration, transforms) + ColorItem(0x404040, 1000)));
    };
    auto const source = Multi(document(1000, ""));
    uint32_t const plain = Color(ReadFrame(source));
    auto const reopen = [&](const std::string& xml) {
        return source.As<IKIVXMLVideoSourceExt>()->Reopen(com::Bstr(xml).Get());
    };
    EXPECT_EQ(reopen(document(1000, brighter("50"))), S_OK);
    EXPECT_NE(Color(ReadFrame(source)), plain);
    // A longer first item changes the timeline, so the source answers S_FALSE. It can still be
    // read afterwards.
    EXPECT_EQ(reopen(document(1500, "")), S_FALSE);
    // The second item never had a transform, so it looks plain as before.
    source->Seek(1000);
    EXPECT_EQ(Color(ReadFrame(source)), plain);
}

TEST(MultiSource, ReopensOnlyWithTheSameOverlays)
{
    TemporaryFolder const folder;
    std::string const song = WriteFakeFile(folder / "song", 25, 0, 1000);
    std::string const main = SingleSource(ColorItem(0, 1000));
    // The subtitle file does not exist, yet the composition opens; only its presence in the
    // document matters here.
    for (auto& overlays : {Overlay(SingleSource(ColorItem(0xFF, 1000)), "StartTime=\"0\" EndTime=\"0\""),
             Music(song, 1000), std::string("<Subpictures><Subpicture FilePath=\"/nowhere.srt\"/></Subpictures>")}) {
        // Each call opens a new source, so one reopening can't influence the next. Overlays may be
        // neither dropped nor added.
        auto const reopen = [&](const std::string& before, const std::string& after) {
            auto const source = Multi(MultiSource(main, before));
            return source.As<IKIVXMLVideoSourceExt>()->Reopen(com::Bstr(MultiSource(main, after)).Get());
        };
        EXPECT_EQ(reopen(overlays, overlays), S_OK) << overlays;
        EXPECT_EQ(reopen(overlays, ""), S_FALSE) << overlays;
        EXPECT_EQ(reopen("", overlays), S_FALSE) << overlays;
    }
}

TEST(MultiSource, RefusesWhatItCannotPlay)
{
    std::string const main = SingleSource(ColorItem(0, 1000));
    std::string absurd = main;
    // The first 48000 in the XML becomes an impossible sample rate. If SingleSource stopped
    // writing that number, find would return npos and replace would throw.
    absurd.replace(absurd.find("48000"), 5, "200000000");
    // The transition of 2000 ms doesn't fit an item of 1000. A missing file gets its own code in
    // the main composition, but plain S_FALSE in an additional track. An empty overlay and an
    // empty list of tracks do no harm.
    struct {
        std::string xml;
        HRESULT expected;
    } const cases[] = {
        {MultiSource(absurd), S_FALSE},
        {"", S_FALSE},
        {"<MultiSource><VideoOverlays/></MultiSource>", S_FALSE},
        {MultiSource(SingleSource("")), S_FALSE},
        {MultiSource(SingleSource(ColorItem(0, 1000) + Transition(2000, 1) + ColorItem(0, 5000))), S_FALSE},
        {MultiSource(SingleSource(ClipItem("/nowhere.avi"))), kFileNotFound},
        {MultiSource(main, "<AddtionalAudioTracks>" + SingleSource(ClipItem("/nowhere")) + "</AddtionalAudioTracks>"),
            S_FALSE},
        {MultiSource(main, "<VideoOverlays><VideoOverlay/></VideoOverlays><AddtionalAudioTracks/>"), S_OK},
    };
    for (auto& c : cases)
        Multi(c.xml, c.expected);
}

TEST(MultiSource, IsFoundByItsNameWithoutBeingRegistered)
{
    GUID found;
    // The name is found with its first part in small letters, but that part alone names no class.
    EXPECT_EQ(CLSIDFromProgID(u"kivuniversalconverter.KIVXMLMulti", &found), S_OK);
    EXPECT_EQ(found, CKIVXMLMultiVideoSourceClass::Clsid);
    EXPECT_EQ(CLSIDFromProgID(u"KIVUniversalConverter", &found), CO_E_CLASSSTRING);
}

TEST(MultiSource, TakesItsSettingsBeforeItIsOpened)
{
    auto const source = com::Create<CKIVXMLMultiVideoSourceClass>();
    auto const sub_pictures = source.As<IKIVXMLVideoSourceSubPicture>();
    // Stream 0 is refused while 1 and -1 are taken, all before a document has been opened.
    EXPECT_EQ(sub_pictures->put_SubPictureStreamNumber(0), S_FALSE);
    EXPECT_EQ(sub_pictures->put_SeparateSubPictureTracks(VARIANT_TRUE), S_OK);
    for (int32_t const stream : {1, -1}) {
        int32_t selected = 0;
        EXPECT_EQ(sub_pictures->put_SubPictureStreamNumber(stream), S_OK);
        EXPECT_EQ(sub_pictures->get_SubPictureStreamNumber(&selected), S_OK);
        EXPECT_EQ(selected, stream);
    }
}

TEST(MultiSource, ServesAdditionalTracksOneByOne)
{
    TemporaryFolder const folder;
    std::string const clip = WriteFakeFile(folder / "clip", 25, 2000, 2000);
    // The tag is spelt as the source knows it. With the usual spelling the tracks would not be
    // counted below.
    std::string const tracks =
        SingleSource(ColorItem(0, 1000)) + SingleSource(ClipItem(clip, "StartTime=\"100\" EndTime=\"-1\""));
    auto const source = Multi(
        MultiSource(SingleSource(ColorItem(0, 1000)), "<AddtionalAudioTracks>" + tracks + "</AddtionalAudioTracks>"));
    auto const streams = source.As<IKIVXMLVideoSourceAdditionalAudioTrack>();
    int32_t count = 0;
    streams->get_AudioStreamsCount(&count);
    // The main sound is stream 0 and the two tracks are 1 and 2, so 3 is the first number to be
    // refused.
    EXPECT_EQ(count, 3);
    EXPECT_EQ(streams->put_AudioStreamNumber(3), S_FALSE);
    EXPECT_EQ(streams->put_AudioStreamNumber(2), S_OK);
    source->SkipAudio(100);
    // The clip starts at 100 ms of its file and another 100 are skipped, so the first sample is
    // the file's at 200 ms.
    EXPECT_EQ(*reinterpret_cast<const int16_t*>(ReadSound(source, 10)->Samples()), FakeSample(200 * 48));
    streams->put_AudioStreamNumber(0);
    // What was skipped in stream 2 does not carry over to stream 0.
    EXPECT_EQ(ReadSound(source, 10)->TimeStamp(), 0);

    // They go with the document that had them.
    EXPECT_EQ(
        source.As<IKIVXMLVideoSourceExt>()->Reopen(com::Bstr(MultiSource(SingleSource(ColorItem(0, 1000)))).Get()),
        S_OK);
    EXPECT_EQ(streams->put_AudioStreamNumber(1), S_FALSE);

    // Without sound there is nothing to choose either: even the main stream is refused.
    source->SetAdditionalParam(com::Bstr("DisableAudio").Get(), com::Variant::Bool(true));
    EXPECT_EQ(ReadSound(source, 10), nullptr);
    EXPECT_EQ(streams->put_AudioStreamNumber(0), S_FALSE);
}
