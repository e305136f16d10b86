/*
 * Has ffmpeg encode real films and sounds, plays them through the composition source and measures
 * what comes out: when white pictures and tones appear, how many frames and samples there are and
 * what they hold. Multi opens a composition; Flashes and Tones read it to its end and return times
 * in milliseconds. Pictures and sound have separate reading positions in one source, so a test can
 * read all the frames first and the sound afterwards. The expected numbers follow from the filter
 * expressions, clip attributes and file lengths written in the tests. The DVD is the exception, as
 * Disc provides it.
 */
#include "tests/discs/disc.h"
#include "tests/support/media/compositions.h"
#include "tests/support/media/media_files.h"
#include "tests/support/media/tones.h"

#include <cmath>

namespace {

ComPtr<IKIVXMLVideoSource> Multi(const std::string& items, Screen screen)
{
    auto const source = com::Create<CKIVXMLMultiVideoSourceClass>();
    // A failed opening is only recorded, so the caller still gets the source and goes on with it.
    EXPECT_EQ(Open(source, MultiSource(SingleSource(items, screen))), S_OK);
    return source;
}

// A film that is black and silent but for a white picture and a tone at the start of every half minute.
std::string MakeFilm(
    const std::string& path, const std::string& rate, int seconds, const std::vector<std::string>& codecs)
{
    std::string const length = std::to_string(seconds);
    // At 25 frames a second only the picture at the very start of a half minute lies within 0.03
    // s; the next is 0.04 s in and stays black. The tone lasts the same 0.03 s at about 1000 Hz. A
    // film of 1230 seconds has 41 such starts, from 0 to 1200 s.
    std::vector<std::string> command{"ffmpeg", "-v", "error", "-f", "lavfi", "-i",
        "color=black:size=64x48:rate=" + rate + ":duration=" + length +
            ",drawbox=color=white:thickness=fill:enable='lt(mod(t,30),0.03)'",
        "-f", "lavfi", "-i", "aevalsrc='lt(mod(t,30),0.03)*0.5*sin(6283*t)':s=48000:d=" + length};
    // ffmpeg applies options to the file named after them, so the codecs must come after both
    // inputs and before the output path.
    command.insert(command.end(), codecs.begin(), codecs.end());
    command.push_back(path);
    OutputOf(command);
    return path;
}

// Adds a time unless it still belongs to the last one.
void Note(std::vector<double>& times, double time)
{
    // Times are in milliseconds. A tone crosses the threshold in hundreds of samples, of which
    // only the first is kept; signals therefore have to be more than a second apart, and shorter
    // than a second, to be counted once each.
    if (times.empty() || time > times.back() + 1000)
        times.push_back(time);
}

std::vector<double> Flashes(const ComPtr<IKIVXMLVideoSource>& source)
{
    std::vector<double> times;
    while (Frame const frame = ReadFrame(source)) {
        // One byte of the colour is enough to tell white from black, even after lossy coding.
        if ((Color(frame) & 255) > 127)
            Note(times, frame->TimeStamp());
    }
    return times;
}

// By counting samples, as whoever plays them does.
std::vector<double> Tones(const ComPtr<IKIVXMLVideoSource>& source)
{
    std::vector<double> times;
    int64_t place = 0;
    // A block of 1000 / 29.97 ms would be 1601.6 samples, so the source has to round, and errors
    // in that rounding would add up over a long film.
    while (auto const block = ReadSound(source, 1000 / 29.97)) {
        auto const* const samples = reinterpret_cast<const int16_t*>(block->Samples());
        // The place runs on over all blocks and ignores their time stamps, so a sample lost or
        // doubled in one block moves every later tone.
        for (int i = 0; i < block->SampleCount(); i++, place++) {
            // Samples are 16 bits in two interleaved channels, and the first channel is enough.
            // The tone swings to about 16384, so it passes 2000 almost at once, while faint coding
            // noise stays below.
            if (std::abs(samples[i * 2]) > 2000)
                Note(times, place * 1000.0 / block->SampleRate());
        }
    }
    return times;
}

}

TEST(Playback, SoundStaysWithThePictureForTwentyMinutes)
{
    TemporaryFolder const folder;
    std::string const film = MakeFilm(folder / "film.mp4", "25", 1230, {"-c:v", "mpeg4", "-c:a", "aac", "-b:a", "64k"});
    // At speed 1.25 the 30000 ms between flashes shrink to 24000. The first case also changes the
    // frame rate from 25 to 29.97, so pictures have to be repeated without drifting from the
    // sound.
    struct {
        double rate;
        const char* speed;
        double between; // from one flash to the next
    } const cases[] = {{29.97, "1", 30000}, {25, "1.25", 24000}};
    for (auto& c : cases) {
        auto const source =
            Multi(ClipItem(film, std::string("EndTime=\"-1\" Speed=\"") + c.speed + "\""), {c.rate, 64, 48});
        auto const flashes = Flashes(source), tones = Tones(source);
        // The sizes are asserted because the loop below indexes both lists up to 40.
        ASSERT_EQ(flashes.size(), 41u);
        ASSERT_EQ(tones.size(), 41u);
        // The last flash is at 40 * 30000 ms, 20 minutes in, for the first case. A flash may be
        // off by one frame, as it has to fall on the frame grid, but the tone must be within 20 ms
        // of the flash actually shown.
        for (int i = 0; i <= 40; i++) {
            EXPECT_NEAR(flashes[i], i * c.between, 1000 / c.rate) << c.rate << " at " << c.speed;
            EXPECT_NEAR(tones[i], flashes[i], 20) << c.rate << " at " << c.speed;
        }
    }
}

// Some effects hold sound back for a while and hand it over later.
TEST(Playback, EffectsOnTheWholeSoundLeaveEveryClickInItsPlace)
{
    TemporaryFolder const folder;
    std::string const film = folder / "clicks.wav";
    OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i",
        "aevalsrc='lt(mod(t,1.5),0.03)*0.5*sin(6283*t)':s=48000:d=9", film});
    std::string const items = ClipItem(film, "VideoTrack=\"-1\" EndTime=\"-1\"");
    for (std::string const effect : {"Reverb", "Normalize", "NoiseRemover", "Amplify"}) {
        // One timeline ends inside the 9 seconds of sound and the other far beyond them, so an
        // effect has to hand over what it holds both in the middle and at the end of the sound.
        for (int const end : {4500, 20000}) {
            std::string album = SingleSource(items, Screen{25, 64, 48});
            // The transforms go right behind the opening tag and so belong to the whole
            // composition, not to the clip. This relies on the XML beginning with exactly that
            // tag.
            album.insert(std::string("<SingleSource>").size(),
                "<AudioTransforms><AudioTransform-" + effect + "><timeline begin=\"2500\" end=\"" +
                    std::to_string(end) + "\"/></AudioTransform-" + effect + "></AudioTransforms>");
            auto const source = com::Create<CKIVXMLMultiVideoSourceClass>();
            ASSERT_EQ(Open(source, MultiSource(album)), S_OK);
            // Pointwise also compares the number of clicks, so a lost or additional one fails as
            // well as a displaced one.
            EXPECT_THAT(
                Tones(source), testing::Pointwise(testing::DoubleNear(15), {0., 1500., 3000., 4500., 6000., 7500.}))
                << effect;

            // Tones has read the sound to its end, so the second pass needs the source back at the
            // start.
            ASSERT_EQ(source->Seek(0), S_OK);
            int samples = 0;
            while (auto const block = ReadSound(source, 40)) {
                // 48 samples make a millisecond. The tolerance of 0.01 ms is less than half a
                // sample, so each block has to begin exactly where the one before it ended.
                EXPECT_NEAR(block->TimeStamp(), samples / 48.0, 0.01);
                samples += block->SampleCount();
            }
            EXPECT_EQ(samples, 9 * 48000) << effect;
        }
    }
}

TEST(Playback, ClipsAreHeardToTheEndOfTheirSound)
{
    TemporaryFolder const folder;
    std::string const film = folder / "film.mkv";
    // Its last click ends with the sound, long before the pictures do.
    OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "color=size=64x48:rate=25:duration=6", "-f", "lavfi", "-i",
        "aevalsrc='lt(mod(t,1.5),0.03)*0.5*sin(6283*t)':s=48000:d=4.53", "-c:v", "mpeg4", "-c:a", "pcm_s16le", film});
    // Expected times are (click - start) / speed: with a start of 1400 and half speed, the click
    // at 1500 comes at 200 and the one at 4500 at 6200. The loop is as long as the pictures, 6000
    // ms, not the sound: from offset 1400 it starts again at 4600, and its second round brings
    // clicks at 4600, 6100, 7600 and 9100, the third one at 10600.
    struct {
        const char* part;
        std::vector<double> clicks;
    } const cases[] = {
        {"VideoTrack=\"-1\" EndTime=\"-1\"", {0, 1500, 3000, 4500}},
        {"VideoTrack=\"-1\" EndTime=\"-1\" Speed=\"0.5\"", {0, 3000, 6000, 9000}},
        {"StartTime=\"1400\" EndTime=\"4530\" Speed=\"0.5\"", {200, 3200, 6200}},
        {"EndTime=\"-1\" Loop=\"1\" PlayOffset=\"1400\" Duration=\"12000\"",
            {100, 1600, 3100, 4600, 6100, 7600, 9100, 10600}},
    };
    for (std::string const effect : {"Amplify", "Normalize", "NoiseRemover"}) {
        for (auto& c : cases) {
            // Here the effect belongs to the clip itself, unlike in the test before, so it has to
            // give up its last samples when the clip's sound ends.
            std::string const clip = "<VideoSource FilePath=\"" + film + "\" SPTrack=\"-1\" " + c.part +
                "><AudioTransforms><AudioTransform-" + effect + "/></AudioTransforms></VideoSource>";
            EXPECT_THAT(Tones(Multi(clip, {25, 64, 48})), testing::Pointwise(testing::DoubleNear(60), c.clicks))
                << effect << ' ' << c.part;
        }
    }
}

TEST(Playback, SeekingInFilesGivesTheSameFramesAndSamplesAsReadingOn)
{
    TemporaryFolder const folder;
    struct {
        const char* name;
        const char* video;
        const char* audio;
        const char* rate;
    } const cases[] = {{"a.mp4", "libx264", "aac", "25"}, {"a.mpg", "mpeg2video", "mp2", "30000/1001"}};
    for (auto& c : cases) {
        std::string const film = folder / c.name;
        // With B-frames and up to 40 pictures between key frames, a seek usually lands on a
        // picture that can't be decoded alone. The tone rises steadily in pitch, so sound taken
        // from a wrong place does not match.
        OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i",
            std::string("testsrc2=size=64x48:duration=8:rate=") + c.rate, "-f", "lavfi", "-i",
            "aevalsrc='0.5*sin(300*t*t)':s=48000:d=8", "-bf", "2", "-g", "40", "-c:v", c.video, "-c:a", c.audio, film});
        // The first clip lasts 3990 ms and the transition overlaps its last 1000, from 2990 to
        // 3990 ms. Frames 80 and 81, at 3200 and 3240 ms, therefore mix both clips, and frame 100
        // at 4000 ms is just past the mixture.
        std::string const items = ClipItem(film, "StartTime=\"1010\" EndTime=\"5000\"") + Transition(1000, 1) +
            ClipItem(film, "StartTime=\"300\" EndTime=\"-1\"");
        auto const played = Multi(items, {25, 64, 48});
        auto const frames = ReadAllFrames(played);
        std::vector<int16_t> sound;
        while (auto const block = ReadSound(played, 40)) {
            auto const* const samples = reinterpret_cast<const int16_t*>(block->Samples());
            for (int i = 0; i < block->SampleCount(); i++)
                sound.push_back(samples[i * 2]);
        }

        auto const sought = Multi(items, {25, 64, 48});
        // The order mixes jumps forwards and backwards with a step to the next frame, and ends at
        // the very beginning.
        for (size_t const i : {250, 20, 80, 81, 100, 3, 262, 0}) {
            ASSERT_LT(i, frames.size());
            double const time = frames[i]->TimeStamp();
            ASSERT_EQ(sought->Seek(time), S_OK);
            Frame const frame = ReadFrame(sought);
            ASSERT_TRUE(frame);
            EXPECT_EQ(std::memcmp(frame->Data(), frames[i]->Data(), frame->DataSize()), 0) << c.name << " " << i;
            auto const block = ReadSound(sought, 20);
            auto const* const samples = reinterpret_cast<const int16_t*>(block->Samples());
            // A time in milliseconds times 48 is the index into the sound read in one go: frame
            // 20, at 800 ms, belongs to sample 38400.
            for (int k = 0; k < block->SampleCount(); k += 50)
                EXPECT_NEAR(samples[k * 2], sound[std::lround(time * 48) + k], 2) << c.name << " " << time;
        }
    }
}

TEST(Playback, WhatWasDeletedOrDamagedIsBlackAndNothingElseMoves)
{
    TemporaryFolder const folder;
    std::string const whole = folder / "whole.mpg", damaged = folder / "damaged.mpg", photo = folder / "photo.png";
    // Each picture is a key frame, so those before the cut can still be decoded without any from
    // behind it.
    OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "color=white:size=640x480:rate=25:duration=4", "-f",
        "lavfi", "-i", "sine=duration=4", "-g", "1", "-c:v", "mpeg2video", "-c:a", "mp2", whole});
    std::filesystem::copy(whole, damaged);
    com::Create<ImageFile3>()->Save(MakePicture(64, 48, kWhite).Get(), 3, photo);
    // At 25 frames a second the parts begin at frames 0, 100, 125 and 225. ColorItem takes red in
    // its lowest byte, so 0x0000FF is red.
    auto const source =
        Multi(ClipItem(damaged) + PictureItem(photo, 1000) + ClipItem(whole) + ColorItem(0x0000FF, 1000), {25, 64, 48});
    // The files are harmed only after the source has opened them; before that, this would test the
    // opening and not the playing.
    std::filesystem::resize_file(damaged, std::filesystem::file_size(damaged) / 2);
    std::filesystem::remove(photo);

    auto const frames = ReadAllFrames(source);
    ASSERT_EQ(frames.size(), 250u);
    // Frames 90 and 99 lie behind the cut of the first clip. 126 and 225 show that the items after
    // it keep their places.
    struct {
        int frame;
        uint32_t color;
    } const cases[] = {{10, kWhite}, {90, kBlack}, {99, kBlack}, {126, kWhite}, {223, kWhite}, {225, kRed}};
    for (auto& c : cases)
        EXPECT_LE(Difference(Color(frames[c.frame]), c.color), 4) << c.frame;
    double heard = 0;
    while (auto const block = ReadSound(source, 40))
        heard += block->Duration();
    // Four items of 4, 1, 4 and 1 seconds: the sound keeps its full length too, although half of a
    // file is gone.
    EXPECT_NEAR(heard, 10000, 1);
}

TEST(Playback, AWholeFileInTheWantedFormatIsHandedOutAsItIs)
{
    TemporaryFolder const folder;
    std::string const film = folder / "film.mpg";
    OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "testsrc2=size=64x48:rate=25:duration=4", "-c:v",
        "mpeg2video", "-bf", "2", film});
    ComPtr<IKIVVideoFileSetting> setting;
    ComPtr<IUnknown> format;
    // The composition asks for the very format that the cache reports for the file, so nothing
    // needs converting.
    com::Create<CKIVVideoFilesCacheClass>()->GetFileSetting(com::Bstr(film).Get(), setting.Out());
    setting->get_videoFormat(0, format.Out());

    std::string const clip = ClipItem(film, "AudioTrack=\"-1\" EndTime=\"-1\"");
    auto const open = [&](const std::string& items) {
        auto const source = com::Create<CKIVXMLMultiVideoSourceClass>();
        EXPECT_EQ(Open(source, MultiSource(SingleSource(items, format.As<IKIVVideoFormat>()))), S_OK);
        return source;
    };
    // One coloured item is enough for a refusal, as there is no compressed picture in a file for
    // it.
    EXPECT_EQ(open(clip + ColorItem(0, 1000))->put_CompressedVideo(VARIANT_TRUE), S_FALSE);
    auto const source = open(clip + clip);
    ASSERT_EQ(source->put_CompressedVideo(VARIANT_TRUE), S_OK);

    std::vector<double> times;
    for (ComPtr<IUnknown> read; source->ReadVideo(read.Out()) == S_OK && read;) {
        auto const frame = read.As<IKIVCompressedVideoFrame>();
        ASSERT_TRUE(frame);
        times.push_back(frame->TimeStamp());
    }
    EXPECT_FALSE(std::ranges::is_sorted(times)); // as they are decoded
    std::ranges::sort(times);
    ASSERT_EQ(times.size(), 200u);
    // Two clips of 100 pictures each. Steps of 40 ms throughout mean that the second clip's times
    // go on where the first one's end, without a gap or an overlap.
    for (int i = 0; i < 200; i++)
        EXPECT_NEAR(times[i], i * 40, 1);
}

TEST(Playback, ShowsTheFilmOfADvdThatAClipNames)
{
    // Films of two seconds and of one.
    Disc const disc({.title_sets = {{4, 2}}, .language = "de"});
    std::string const path = disc.VideoFolder() / "VTS_01_0.IFO";
    // Film 2 is the one of a second. Without a number the longest film is taken, so the two clips
    // end at 1000 and 3000 ms.
    std::string const shorter = ClipItem(path, R"(EndTime="-1" PGCNumber="2")"), longest = ClipItem(path);
    auto const source = Multi(shorter + longest, {});
    for (double const end : {1000, 3000}) {
        ComPtr<IKIVAudioData> sound;
        // Only the sound is moved, so the pictures are still read from the start below and all 75
        // of them are counted.
        source->SeekAudio(end - 200);
        sound = ReadSound(source, 100);
        ASSERT_TRUE(sound);
        EXPECT_GT(tones::Peak(tones::Channel(sound)), 0.05) << end;
    }
    EXPECT_EQ(ReadAllFrames(source).size(), 75u);
    // There is no third film on the disc, and that must be noticed on opening.
    EXPECT_NE(Open(com::Create<CKIVXMLMultiVideoSourceClass>(),
                  MultiSource(SingleSource(ClipItem(path, R"(EndTime="-1" PGCNumber="3")")))),
        S_OK);

    ComPtr<IKIVVideoFileSetting> setting;
    com::Create<CKIVVideoFilesCacheClass>()->GetFileSetting(com::Bstr(path).Get(), setting.Out());
    ASSERT_TRUE(setting);
    com::Bstr name;
    EXPECT_EQ(setting.As<IKIVLanguageSetting>()->get_audioLanguageName(0, name.Out()), S_OK);
    EXPECT_EQ(com::ToUtf8(name.Get()), "Deutsch (German)");
}
