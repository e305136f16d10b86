/*
 * Plays a single composition of colours, pictures and clips and compares the frames and samples
 * with what the timeline says they should be. Fake files are used for clips: the colour of a frame
 * tells which picture was taken, and a sample tells its place in the file. The tests go through
 * the frame grid, seeking and skipping, speed, looping, the codes for clips that do not fit, and
 * transparency. Reading moves the source forward, so the order of reads and seeks in a test
 * matters, and two sources are opened where reading on is compared with seeking.
 */
#include "tests/support/media/compositions.h"
#include "tests/support/media/fake_video_file.h"

#include <gmock/gmock.h>

namespace {

ComPtr<IKIVXMLVideoSource> Single(const std::string& items, Screen screen = {})
{
    auto const source = com::Create<CKIVXMLSingleVideoSourceClass>();
    // This makes the source the bottom one, with black behind whatever is transparent. It is set
    // before the opening.
    source->SetAdditionalParam(com::Bstr("BaseSource").Get(), com::Variant::Bool(true));
    EXPECT_EQ(Open(source, SingleSource(items, screen)), S_OK);
    return source;
}

Frame FrameAt(const std::vector<Frame>& frames, double time)
{
    for (auto& frame : frames) {
        // The end of a frame belongs to the next one, so at most one frame fits a time. A time
        // that no frame covers gives null.
        if (frame->TimeStamp() <= time && time < frame->TimeStamp() + frame->Duration())
            return frame;
    }
    return nullptr;
}

const int16_t* Samples(const ComPtr<IKIVAudioData>& block)
{
    return reinterpret_cast<const int16_t*>(block->Samples());
}

}

TEST(SingleSource, ShowsEveryItemAtItsTimeOnTheGridOfTheFrameRate)
{
    TemporaryFolder const folder;
    std::string const photo = folder / "green.png";
    ASSERT_EQ(com::Create<ImageFile3>()->Save(MakePicture(64, 32, kGreen).Get(), 3, photo), S_OK);
    std::string const clip = WriteFakeFile(folder / "clip", 25, 2000, 2000);
    // The items begin at 0, 1000, 2500, 4500 and 5500 ms and end at 6500. The fourth names a file
    // that was never there, which shows as black for its second.
    std::string const items = ColorItem(0x0000FF, 1000) + PictureItem(photo, 1500) + ClipItem(clip) +
        PictureItem(folder / "deleted.png", 1000) + ColorItem(0xFF0000, 1000);

    for (double const rate : {25.0, 29.97}) {
        auto const source = Single(items, {.rate = rate});
        auto const frames = ReadAllFrames(source);
        // A part of a frame at the end counts as a whole: 162.5 becomes 163 and 194.8 becomes 195.
        // The small subtraction keeps a rounding error from adding a frame where the number is
        // whole.
        EXPECT_EQ(std::ssize(frames), std::ceil(6500 * rate / 1000 - 1e-6)) << rate;
        EXPECT_EQ(ReadFrame(source), nullptr);
        for (int i = 0; i < std::ssize(frames); i++)
            ASSERT_NEAR(frames[i]->TimeStamp(), i * 1000 / rate, 0.5) << rate;

        // Times are chosen shortly before and after the seams: 960 and 1050 around 1000, 4450 and
        // 4550 around 4500.
        struct {
            double time;
            uint32_t color;
        } const cases[] = {{0, kRed}, {960, kRed}, {1050, kGreen}, {2450, kGreen}, {2561, FakeColor(1)},
            {3501, FakeColor(24)}, {4450, FakeColor(48)}, {4550, kBlack}, {5450, kBlack}, {5550, kBlue}, {6490, kBlue}};
        for (auto& c : cases)
            EXPECT_EQ(Color(FrameAt(frames, c.time)), c.color) << c.time << " at " << rate;
        // Whoever compares pictures sees that nothing changed.
        EXPECT_EQ(FrameAt(frames, 1050)->ContentId(), FrameAt(frames, 2450)->ContentId());
    }
}

TEST(SingleSource, ShowsFramesForAsLongAsTheirRateSays)
{
    // A rate of 0.5 means 2000 ms a frame. Zero and negative rates fall back to 40 ms, which gives
    // 4500 frames in these three minutes.
    struct {
        double rate, duration;
    } const cases[] = {{0.5, 2000}, {1 / 90.0, 90'000}, {0, 40}, {-1, 40}};
    for (auto& c : cases) {
        auto const frames = ReadAllFrames(Single(ColorItem(1, 180'000), {.rate = c.rate}));
        EXPECT_EQ(std::ssize(frames), 180'000 / c.duration) << c.rate;
        EXPECT_NEAR(frames[0]->Duration(), c.duration, 1e-6) << c.rate;
    }
}

TEST(SingleSource, SeekingGivesTheSameFramesAndSamplesAsReadingOn)
{
    TemporaryFolder const folder;
    std::string const first = WriteFakeFile(folder / "first", 25, 3000, 3000);
    std::string const second = WriteFakeFile(folder / "second", 29.97, 9000, 9000);
    // 3000 + 1010 + 4000 ms make 8010. The colour ends between two frames, and the second clip's
    // rate differs from that of the composition.
    std::string const items =
        ClipItem(first) + ColorItem(0x0000FF, 1010) + ClipItem(second, "StartTime=\"700\" EndTime=\"4700\"");
    auto const played = Single(items);
    auto const frames = ReadAllFrames(played);
    std::vector<int16_t> sound;
    while (auto const block = ReadSound(played, 40)) {
        // The time stamp must agree with the number of samples read so far, so blocks neither
        // overlap nor leave gaps.
        ASSERT_NEAR(block->TimeStamp(), sound.size() * 1000.0 / kFakeSampleRate, 0.001);
        for (int i = 0; i < block->SampleCount(); i++)
            sound.push_back(Samples(block)[i * 2]);
    }
    EXPECT_EQ(std::ssize(sound), 8010 * 48);

    auto const sought = Single(items);
    // 74 is the last frame of the first clip, so the frame after it already belongs to the colour.
    // 181 goes back by one, as it has just been read as the follower of 180.
    for (int const i : {70, 10, 180, 181, 30, 199, 102, 0, 74}) {
        double const time = frames[i]->TimeStamp();
        ASSERT_EQ(sought->Seek(time), S_OK);
        EXPECT_EQ(Color(ReadFrame(sought)), Color(frames[i])) << time;
        EXPECT_EQ(Color(ReadFrame(sought)), i + 1 < std::ssize(frames) ? Color(frames[i + 1]) : 0) << time;
        auto const block = ReadSound(sought, 10);
        EXPECT_EQ(block->TimeStamp(), time);
        // The frame at 2800 ms belongs to sample 2800 * 48 = 134400 of the sound read in one go.
        EXPECT_EQ(Samples(block)[0], sound[std::lround(time * 48)]) << time;
    }
}

TEST(SingleSource, AClipBeginsWithItsFirstPictureAfterALookIntoIt)
{
    TemporaryFolder const folder;
    std::string const clip = WriteFakeFile(folder / "clip", 25, 3000, 3000);
    for (bool const random_access : {false, true}) {
        auto const source = Single(ColorItem(0x0000FF, 1000) + ClipItem(clip));
        source->put_RandomAccess(ToVariantBool(random_access));
        // The looks go to the clip's second picture, its middle and near its end, so that its
        // reader stands somewhere else when the clip is reached again.
        for (double const look : {1040.0, 1500.0, 3900.0}) {
            SCOPED_TRACE(look);
            source->Seek(look);
            ReadFrame(source);
            source->Seek(999);
            // From 999 the sound runs into the clip before a picture of it is read. That must not
            // use up the clip's first pictures.
            ReadSound(source, 100);
            // 999 lies within the last red frame, which begins at 960; the three reads after it
            // must give the clip's pictures 0, 1 and 2.
            EXPECT_EQ(Color(ReadFrame(source)), kRed);
            for (int i = 0; i < 3; i++)
                EXPECT_EQ(Color(ReadFrame(source)), FakeColor(i));
        }
    }
}

TEST(SingleSource, SoundStaysWithThePictureOverManyItems)
{
    TemporaryFolder const folder;
    std::string const clip = WriteFakeFile(folder / "clip", 25, 5000, 5000);
    // 20 minutes whose items end between frames and between samples.
    std::string items;
    // An item is 160000.176 samples long. Dropping the fraction each time would lose 63 samples
    // over 360 items, or 1.3 ms, which is more than the test allows.
    for (int i = 0; i < 360; i++)
        items += ColorItem(i, 3333.337);
    auto const source = Single(items + ClipItem(clip), {.rate = 29.97});

    double heard = 0;
    while (auto const block = ReadSound(source, 1000 / 29.97)) {
        ASSERT_NEAR(block->TimeStamp(), heard, 1);
        // The coloured items are silent, so the first block that ends in something other than zero
        // holds the beginning of the clip. It is left before being added, so the sum is the time
        // at which the clip starts.
        if (Samples(block)[block->SampleCount() - 1] != 0)
            break;
        heard += block->SampleCount() * 1000.0 / kFakeSampleRate;
    }
    EXPECT_NEAR(heard, 360 * 3333.337, 1);
}

TEST(SingleSource, KeepsToTheGridAndToItemsWhenSkipping)
{
    auto const source = Single(ColorItem(1, 1000) + ColorItem(2, 1000));
    // Skipping 10 ms leaves 30 of the first frame; the next is whole again, so the grid has not
    // moved.
    EXPECT_EQ(source->SkipVideo(10), S_OK);
    EXPECT_NEAR(ReadFrame(source)->Duration(), 30, 1e-9);
    EXPECT_NEAR(ReadFrame(source)->Duration(), 40, 1e-9);
    EXPECT_EQ(source->SkipVideo(-1), S_FALSE);

    source->SeekAudio(700);
    // A block asked for at 700 stops at the item's end after 300 ms. With just 1 ms left, as at
    // 999, that rest is no block of its own and the read goes on into the next item.
    EXPECT_NEAR(ReadSound(source, 1000)->Duration(), 300, 1e-9);
    source->SeekAudio(999);
    EXPECT_NEAR(ReadSound(source, 100)->Duration(), 100, 1e-9);
    // The very end may still be sought, and a frame is given there; a millisecond more is refused.
    EXPECT_EQ(source->Seek(2000), S_OK);
    EXPECT_TRUE(ReadFrame(source));
    EXPECT_EQ(source->Seek(2001), S_FALSE);
}

TEST(SingleSource, PlaysClipsAtTheirSpeedAndRate)
{
    TemporaryFolder const folder;
    std::string const clip = WriteFakeFile(folder / "clip", 25, 10000, 10000);
    // The length is the part played divided by the speed: (10000 - 500) / 2 = 4750. A speed of 0
    // plays like 1, and an end beyond the file is cut to its 10000 ms. In the first case, 1000 ms
    // in means 500 + 2000 = 2500 ms of the file, which is within picture 62, and each frame moves
    // on by two.
    struct {
        const char* attributes;
        double rate;
        double length;
        std::vector<int> pictures; // of the first frames after a second
    } const cases[] = {
        {"StartTime=\"500\" EndTime=\"-1\" Speed=\"2\" AudioTrack=\"-1\"", 25, 4750, {62, 64, 66}},
        {"StartTime=\"0\" EndTime=\"3000\" Speed=\"0\"", 50, 3000, {25, 25, 26, 26, 27}},
        {"StartTime=\"0\" EndTime=\"99999\"", 12.5, 10000, {25, 26, 28}},
        {"StartTime=\"0\" EndTime=\"5000\" Speed=\"0.5\" AudioTrack=\"-1\"", 25, 10000, {12, 13, 13, 14, 14}},
    };
    for (auto& c : cases) {
        auto const source = Single(ClipItem(clip, c.attributes), {.rate = c.rate});
        double length = 0;
        source->get_videoDuration(&length);
        EXPECT_NEAR(length, c.length, 1e-6) << c.attributes;
        source->Seek(1000);
        for (int const picture : c.pictures)
            EXPECT_EQ(Color(ReadFrame(source)), FakeColor(picture)) << c.attributes << picture;
    }
}

TEST(SingleSource, LoopsForAsLongAsItIsTold)
{
    TemporaryFolder const folder;
    // Its sound ends half a second before the loop does.
    std::string const clip = WriteFakeFile(folder / "clip", 25, 10000, 1500);
    for (int const speed : {1, 2}) {
        auto const source = Single(ClipItem(clip,
            "StartTime=\"1000\" EndTime=\"2000\" Loop=\"1\" PlayOffset=\"1600\" Duration=\"3480\" Speed=\"" +
                std::to_string(speed) + "\""));
        auto const frames = ReadAllFrames(source);
        ASSERT_EQ(frames.size(), 87u);
        // The loop is the file's second second, pictures 25 to 49. The offset of 1600 ms is one
        // full round and 600 ms, so it starts 15 pictures into the loop; 3480 ms make 87 frames.
        for (int i = 0; i < 87; i++)
            EXPECT_EQ(Color(frames[i]), FakeColor(25 + (15 + i * speed) % 25)) << speed << " " << i;
        if (speed != 1)
            continue;
        // The place counts from the start of a round, so it begins at 600 ms and ends at 600 +
        // 3480 = 4080.
        int64_t place = 600 * 48;
        while (auto const block = ReadSound(source, 1000 / 29.97)) {
            for (int i = 0; i < block->SampleCount(); i++, place++) {
                int const in_loop = place % 48000;
                // The file's sound stops at 1500 ms, so each round has 24000 samples of it and
                // then as many of silence. The silence must be filled in, or the next round would
                // come early.
                ASSERT_EQ(Samples(block)[i * 2], in_loop < 24000 ? FakeSample(48000 + in_loop) : 0) << place;
            }
        }
        EXPECT_EQ(place, 4080 * 48);
    }
}

TEST(SingleSource, GivesTheReasonWhenAFileDoesNotFit)
{
    TemporaryFolder const folder;
    std::string const clip = WriteFakeFile(folder / "clip", 25, 10000, 10000);
    std::string const song = WriteFakeFile(folder / "song", 25, 0, 5000);
    // Tracks count from 0, so 1 does not exist in these files. The other refusals are a start
    // behind the file's end and a clip with a start but no end.
    struct {
        std::string item;
        uint32_t expected;
    } const cases[] = {
        {ClipItem(clip, "VideoTrack=\"1\" EndTime=\"-1\""), 0x80040a00},
        {ClipItem(clip, "AudioTrack=\"1\" EndTime=\"-1\""), 0x80040a01},
        {ClipItem(clip, "StartTime=\"12000\" EndTime=\"-1\""), 0x80040a10},
        {ClipItem(clip, "StartTime=\"0\""), 0x80040a12},
        {ClipItem(song, "VideoTrack=\"-1\" EndTime=\"-1\""), 0},
        // A muted song still lasts as long as it did.
        {ClipItem(song, "VideoTrack=\"-1\" AudioTrack=\"-1\" EndTime=\"-1\""), 0},
    };
    for (auto& c : cases) {
        auto const source = com::Create<CKIVXMLSingleVideoSourceClass>();
        EXPECT_EQ(static_cast<uint32_t>(Open(source, SingleSource(c.item))), c.expected) << c.item;
        double length = 0;
        source->get_videoDuration(&length);
        // A source that refused its document reports no length; the songs report their full 5000
        // ms.
        EXPECT_EQ(length, c.expected ? 0 : 5000) << c.item;
    }
}

TEST(SingleSource, WhatIsTransparentLiesOnBlackAtTheBottomOnly)
{
    TemporaryFolder const folder;
    std::string const photo = folder / "glass.png";
    ASSERT_EQ(com::Create<ImageFile3>()->Save(MakePicture(32, 16, 0x800000C8).Get(), 3, photo), S_OK);
    std::string const song = WriteFakeFile(folder / "song", 25, 0, 5000);
    // The picture has alpha 128 and blue 200. On black that leaves 200 * 128 / 255, about 100 or
    // 0x64, and is opaque. A song without a picture is fully transparent above and plain black at
    // the bottom.
    struct {
        std::string item;
        uint32_t above, at_the_bottom;
    } const cases[] = {
        {PictureItem(photo, 1000), 0x800000C8, 0xFF000064},
        {ClipItem(song, "VideoTrack=\"-1\" EndTime=\"-1\""), 0, 0xFF000000},
    };
    auto const source = com::Create<CKIVXMLSingleVideoSourceClass>();
    for (auto& c : cases) {
        for (bool const bottom : {false, true}) {
            // The same source is opened again and again, so the setting has to be made anew before
            // each opening.
            source->SetAdditionalParam(com::Bstr("BaseSource").Get(), com::Variant::Bool(bottom));
            ASSERT_EQ(Open(source, SingleSource(c.item)), S_OK);
            EXPECT_EQ(Color(ReadFrame(source)), bottom ? c.at_the_bottom : c.above) << c.item;
        }
    }
}
