/*
 * Plays made files through whole overlay documents and compares the samples with the formula the
 * file was made from. A test registers its files by name, builds a document that refers to them,
 * opens it and then reads it through or seeks in it. As the waves are known at each moment, a
 * sample tells both its level and the place in the file it came from. Sample numbers in the tests
 * count at 48000 a second unless a document asks for another rate, so 48 of them are one
 * millisecond.
 */
#include "made_files.h"

#include "platform/com/server.h"
#include "tests/sonolayer/overlay/overlay.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

namespace {

using namespace overlay;

// Sounds of every kind lie where the document puts them, to the sample of their file.
TEST(Overlay, PlacesSounds)
{
    // The same name is registered anew for each rate, channel count and sample size before a
    // document refers to it.
    for (int32_t rate : {8000, 11025, 22050, 44100, 48000, 96000}) {
        for (int32_t channels : {1, 2, 6}) {
            for (int32_t bits : {8, 16, 24, 32}) {
                AddMadeFile("sweep", {{rate, channels, bits}, 10000, Sweep});
                for (int32_t output : {44100, 48000}) {
                    auto const overlay = Open(
                        Document(Source("StartTime='1234.5' Duration='1500'", "FilePath='sweep' PlayOffset='2000'"),
                            {output, 2, 16}));
                    auto const sound = ReadAll(*overlay, 3000);
                    // 3000 ms are read in 75 steps of 40 ms, each a whole number of samples at
                    // both rates, so nothing may be lost to rounding.
                    ASSERT_EQ(sound.size(), size_t(output) * 3);
                    // The steepest slope within half a sample, and what the sample size costs.
                    double const step = 700 * 0.5 / rate + (bits == 8 ? 0.02 : 0.003);
                    for (size_t i = 0; i < sound.size(); i++) {
                        // Time since the sound began; it is negative before the start and reaches
                        // 1500 at the end.
                        double const ms = i * 1000.0 / output - 1234.5;
                        // A converter needs a little before and after an edge.
                        if (std::abs(ms) < 5 || std::abs(ms - 1500) < 5)
                            continue;
                        // The offset of 2000 ms shifts the place in the file, not the place in the
                        // overlay. Up to 3500 ms in the file the sweep climbs to about 223 Hz, and
                        // 0.5 * 2 * pi * 223 gives the slope of 700 a second used above.
                        double const expected = ms >= 0 && ms < 1500 ? Sweep(2000 + ms) : 0;
                        ASSERT_NEAR(sound[i], expected, step) << rate << ' ' << channels << ' ' << bits << " at " << ms;
                    }
                }
            }
        }
    }
}

// The start is 333 * 48 = 15984, the first sample that sounds. The end is 833 * 48 = 39984, the
// first that is silent again.
TEST(Overlay, BeginsAndEndsToTheSample)
{
    AddMadeFile("one", {{}, 10000, [](double, int) { return 0.5; }});
    auto const sound = ReadAll(*Open(Document(Source("StartTime='333' Duration='500'", "FilePath='one'"))), 1000);
    EXPECT_EQ(sound[15983], 0);
    EXPECT_EQ(sound[15984], 0.5);
    EXPECT_EQ(sound[39983], 0.5);
    EXPECT_EQ(sound[39984], 0);
}

// A saw that begins where it ends: each gap, double sample or click is a jump.
TEST(Overlay, LoopsWithoutAGap)
{
    for (int32_t rate : {11025, 44100, 48000}) {
        AddMadeFile("tone", {{rate, 2, 16}, 1000, [](double ms, int) { return Sine(ms, 100); }});
        // The three cuts last 1000, 400 and 40 ms, and the offsets are multiples of 10 ms as well.
        // A 100 Hz tone has a period of 10 ms, so each round ends in the phase it began with and
        // one unbroken sine is expected throughout.
        for (auto file : {"PlayOffset='320'", "StartTime='200' EndTime='600' PlayOffset='400'", "EndTime='40'"}) {
            auto const overlay =
                Open(Document(Source("StartTime='0' Duration='30000'", std::string("FilePath='tone' ") + file)));
            auto const sound = ReadAll(*overlay, 20000);
            // The first 100 samples, about 2 ms, are not compared.
            for (size_t i = 100; i < sound.size(); i++)
                ASSERT_NEAR(sound[i], Sine(i / 48.0, 100), 0.003) << rate << ' ' << file << " at " << i / 48.0;
        }
    }
}

// Effects that hold sound back take nothing from a round.
TEST(Overlay, LoopsInTimeThroughSlowEffects)
{
    AddMadeFile("beat", {{}, 3000, [](double ms, int) { return ms < 1000 ? Sine(ms, 440) : 0; }});
    // Each text is pasted into the tag name, which is how one of them can bring an attribute
    // along.
    for (std::string effect : {"Normalize", "NoiseRemover", "PitchShift", "PitchShift HalfTones='-24'", "Reverb"}) {
        auto const overlay = Open(Document("<AudioSource StartTime='0' Duration='60000'><Source FilePath='beat'>"
                                           "<AudioTransforms><AudioTransform-" +
            effect + "/></AudioTransforms></Source></AudioSource>"));
        ASSERT_TRUE(overlay);
        auto const sound = ReadAll(*overlay, 30000);
        // A round of 3000 ms is 144000 samples. The search starts 4800 samples, or 100 ms, before
        // the round, where the file is silent, so the first loud sample must come 4800 later, give
        // or take half a millisecond. The threshold of 0.1 passes over what an effect leaves
        // ringing in the pause.
        for (size_t round = 1; round < 10; round++) {
            auto const pause = sound.begin() + round * 144000 - 4800;
            auto const beat = std::find_if(pause, sound.end(), [](double sample) { return std::abs(sample) > 0.1; });
            EXPECT_NEAR(beat - pause, 4800, 24) << effect << ' ' << round;
        }
    }
}

// Reading from the start and jumping to a place must give the same sound, also where loops, fades,
// speed or effects depend on what was played before. The overlay read from start to end is the
// measure for the other one.
TEST(Overlay, SoundsTheSameWhetherSoughtOrReached)
{
    AddMadeFile("a", {{44100, 2, 16}, 7000, Sweep});
    AddMadeFile("b", {{22050, 1, 8}, 3333, Sweep});
    std::string const plain = Source("StartTime='100.5' Duration='60000'", "FilePath='a' PlayOffset='1000'") +
        Source("StartTime='7000' Duration='20000' FadeIn='5000'", "FilePath='b'");
    std::string const faster = Source("StartTime='500' Duration='60000'", "FilePath='a' Speed='1.25'");
    std::string const changed = Source("StartTime='500' Duration='60000'", "FilePath='a'",
        "<AudioTransforms><AudioTransform-Flanger/><AudioTransform-Delay Delay='300'/></AudioTransforms>");
    std::string const stretched = Source("StartTime='500' Duration='60000'", "FilePath='a'",
        "<AudioTransforms><AudioTransform-TimeStretch Rate='90'/></AudioTransforms>");
    for (auto& sources : {plain, faster, changed, stretched}) {
        auto const reached = ReadAll(*Open(Document(sources)), 60000);
        auto const overlay = Open(Document(sources));
        // The places jump forwards and backwards, so nothing kept from an earlier place may be
        // heard. At 0 and 100 the block begins before the first source does, and 7000 is where the
        // second one of the plain document starts.
        for (double place : {59000.0, 12345.0, 0.0, 19990.0, 40000.0, 7000.0, 100.0}) {
            EXPECT_EQ(overlay->Seek(place), S_OK);
            auto const block = Read(*overlay, 400);
            EXPECT_NEAR(block->TimeStamp(), place, 1e-6);
            auto const sought = tones::Channel(block);
            auto const same = reached.begin() + media::SampleAt(48000, place);
            size_t differences = 0;
            // A sample may be off by one step of 16 bits, with a little room for rounding. The
            // misses are counted, so a bad place gives one message and not thousands.
            for (size_t i = 0; i < sought.size(); i++)
                differences += std::abs(sought[i] - same[i]) > 1.01 / 32768;
            EXPECT_EQ(differences, 0u) << sources << " at " << place;
        }
    }
}

// One read of 40 ms leaves the current time at 200, as the overlay works ahead. Skipping must
// count from the 40 ms the caller has received: the next block starts at 40 + 1000 = 1040, not at
// 1200.
TEST(Overlay, SkipsFromWhatWasHandedOut)
{
    AddMadeFile("sweep", {{}, 60000, Sweep});
    auto const overlay = Open(Document(Source("StartTime='0' Duration='60000'", "FilePath='sweep'")));
    Read(*overlay, 40);
    double time = 0;
    overlay->get_audioCurrentTime(&time);
    EXPECT_EQ(time, 200);
    overlay->SkipAudio(1000);
    auto const block = Read(*overlay, 40);
    EXPECT_NEAR(block->TimeStamp(), 1040, 1e-6);
    EXPECT_NEAR(tones::Channel(block)[0], Sweep(1040), 1e-3);
}

TEST(Overlay, PlaysAtASpeed)
{
    // Each second of the file has its own pitch, 200 Hz in the first and 100 Hz more in each one
    // after. The pitch heard thus tells which second is playing, and a speed that shifted the
    // pitch would be found out.
    AddMadeFile(
        "steps", {{44100, 2, 16}, 40000, [](double ms, int) { return Sine(ms, 200 + 100 * std::floor(ms / 1000)); }});
    // The second number is the speed expected in effect: -3 and 1.004 play as 1, and an empty text
    // plays as 0.01.
    struct {
        const char* speed;
        double effective;
    } const cases[] = {{"2", 2}, {"0.5", 0.5}, {"1.15", 1.15}, {"-3", 1}, {"1.004", 1}, {"", 0.01}};
    for (auto& c : cases) {
        auto const overlay = Open(Document(
            Source("StartTime='1000' Duration='60000'", std::string("FilePath='steps' Speed='") + c.speed + "'")));
        for (double place : {4000.0, 15000.0}) {
            // The middle of a step, at the same pitch.
            double const step = std::floor(place * c.effective / 1000);
            // At speed 2 and place 4000 the step is 8. Its middle lies 8.5 * 1000 / 2 = 4250 ms
            // into the source, so the read of 200 ms starts at 1000 + 4250 - 100 = 5150 and is
            // centred on it. The pitch must then be 200 + 800 = 1000 Hz.
            overlay->Seek(1000 + (step + 0.5) * 1000 / c.effective - 100);
            auto const sound = tones::Channel(Read(*overlay, 200));
            EXPECT_GT(tones::AmplitudeAt(sound, 48000, 200 + 100 * step), 0.35) << c.speed << ' ' << place;
        }
    }
}

// Where a stretch begins anew nothing is heard of it.
TEST(Overlay, StretchesWithoutSeams)
{
    // At speed 0.9 the 90 s use only 81 s of the file, so no loop comes into the measurement.
    AddMadeFile("tone", {{}, 100000, [](double ms, int) { return (Sine(ms, 440) + Sine(ms, 557)) / 2; }});
    auto const sound =
        ReadAll(*Open(Document(Source("StartTime='0' Duration='90000'", "FilePath='tone' Speed='0.9'"))), 90000);
    // Windows of 100 ms are taken every 20 ms, so they overlap and a seam falls into several of
    // them. Each tone has half of 0.5 as its share, hence 0.25; a jump in phase would weaken it.
    // The first second and the last 200 ms are left out.
    for (size_t i = 48000; i + 9600 < sound.size(); i += 960) {
        std::span const part(&sound[i], 4800);
        ASSERT_NEAR(tones::AmplitudeAt(part, 48000, 440), 0.25, 0.06) << i / 48;
    }
}

TEST(Overlay, FadesAndTransforms)
{
    AddMadeFile("one", {{}, 10000, [](double, int) { return 0.5; }});
    // The expected factor of one half is exp(-13.862944 / 20), so this scale has e as its base and
    // not 10. The same text serves for one source or, placed beside the sources, for the whole
    // mix.
    std::string const half = "<AudioTransforms><AudioTransform-Amplify dbAmplify='-13.862944'><timeline begin='0' "
                             "end='100000'/></AudioTransform-Amplify></AudioTransforms>";
    std::string const echo = "<AudioTransforms><AudioTransform-Delay Delay='500' Level='0.5'/></AudioTransforms>";
    // The source lies from 500 to 1500 ms whatever the rate is, so its fade out starts at 1100.
    auto const stretched = [](const std::string& rate) {
        return Document(Source("StartTime='500' Duration='1000' FadeIn='200' FadeOut='400'", "FilePath='one'",
            "<AudioTransforms><AudioTransform-TimeStretch Rate='" + rate + "'/></AudioTransforms>"));
    };
    // The file is a constant 0.5, so a result shows the gain at that moment. At 1900 a fade of 400
    // ms has 100 left, which is a quarter of 0.5, or 0.125. With the echo, 900 ms of a fade over
    // 1000 give 0.45, and half of the 0.2 heard 500 ms earlier adds 0.1, which makes 0.55. At 1400
    // only the echo is left, with 0.25, and at 1600 it has ended too.
    struct {
        std::string document;
        double ms, expected;
    } const cases[] = {
        {Document(Source("StartTime='1000' Duration='1000' FadeIn='200' FadeOut='400'", "FilePath='one'")), 1100, 0.25},
        {Document(Source("StartTime='1000' Duration='1000' FadeIn='200' FadeOut='400'", "FilePath='one'")), 1400, 0.5},
        {Document(Source("StartTime='1000' Duration='1000' FadeIn='200' FadeOut='400'", "FilePath='one'")), 1900,
            0.125},
        {Document(Source("StartTime='0' Duration='1000' FadeIn='200' FadeInType='-1'", "FilePath='one'")), 10, 0.5},
        {Document(Source("StartTime='0' Duration='1000' Amplify='50'", "FilePath='one'")), 10, 0.25},
        {Document(Source("StartTime='0' Duration='1000' Amplify='0'", "FilePath='one'")), 10, 0},
        {Document(Source("StartTime='0' Duration='1000' Amplify=''", "FilePath='one'")), 10, 0.5},
        {Document(Source("StartTime='0' Duration='1000'", "FilePath='one'"), {}, half), 10, 0.25},
        {Document(Source("StartTime='0' Duration='1000'", "FilePath='one'", half)), 10, 0.25},
        {Document(Source("StartTime='0' Duration='1000'", "FilePath='one'") +
             Source("StartTime='500' Duration='1000'", "FilePath='one' PlayOffset='3000'", half)),
            600, 0.75},
        // Echoes are those of the faded sound, and are heard to their end.
        {Document(Source("StartTime='0' Duration='1000' FadeIn='1000'", "FilePath='one'", echo)), 900, 0.55},
        {Document(Source("StartTime='0' Duration='1000'", "FilePath='one'", echo)), 1400, 0.25},
        {Document(Source("StartTime='0' Duration='1000'", "FilePath='one'", echo)), 1600, 0},
        // Fades keep their times when an effect changes the length.
        {stretched("125"), 600, 0.25},
        {stretched("125"), 1400, 0.125},
        {stretched("80"), 1400, 0.125},
    };
    for (auto& c : cases)
        EXPECT_NEAR(ReadAll(*Open(c.document), 2000)[size_t(c.ms * 48)], c.expected, 2e-4)
            << c.document << " at " << c.ms;
}

// A loud piece, and after a second the same once more over it.
TEST(Overlay, KeepsTheLevelOfMusicAndTurnsLoudSumsDown)
{
    // 480 samples, or 10 ms, are left for the level to settle once the second piece comes in.
    constexpr int kSecond = 48000, kAttack = 480;
    // The peak is 1.9 * 0.5 = 0.95, loud but still within full scale.
    auto const wave = [](double ms, int) { return 1.9 * Sine(ms, 100); };
    AddMadeFile("loud", {{}, 10000, wave});
    std::string document = Document(Source("StartTime='0' Duration='2000'", "FilePath='loud'") +
        Source("StartTime='1000' Duration='1000'", "FilePath='loud'"));
    std::string_view const clips = " OverflowCorrection='0'";
    // This test needs the correction that Document turns off. If Document wrote the attribute in
    // another way, find would give npos and erase would throw, so the test cannot pass by
    // accident.
    document.erase(document.find(clips), clips.size());
    auto const sound = ReadAll(*Open(document), 2000);
    ASSERT_EQ(sound.size(), 2u * kSecond);
    // Alone, the piece must come through unchanged.
    for (int i = 0; i < kSecond; i++)
        ASSERT_NEAR(sound[i], wave(i / 48.0, 0), 0.0001);
    // A second is 100 whole periods, so both pieces are in phase and would peak at 1.9. The sum is
    // expected to keep its shape with a peak of 2 * 0.5 = 1.
    for (int i = kSecond + kAttack; i < 2 * kSecond; i++)
        ASSERT_NEAR(sound[i], 2 * Sine(i / 48.0, 100), 0.02);
}

TEST(Overlay, LeavesOutWhatCannotBePlayed)
{
    AddMadeFile("one", {{}, 10000, [](double, int) { return 0.5; }});
    AddMadeFile("damaged", {{44100, 1, 16}, 10000, [](double, int) { return 0.25; }, 500});
    std::string const good = Source("StartTime='0' Duration='2000'", "FilePath='one'");
    // The flag tells whether the source can be opened by itself. Among those refused are a
    // negative start and lengths of half a millisecond, while an offset beyond the end of the file
    // is accepted.
    struct {
        std::string source;
        bool alone;
    } const cases[] = {
        {Source("StartTime='0' Duration='9000'", "FilePath='missing'"), false},
        {Source("StartTime='-1' Duration='9000'", "FilePath='one'"), false},
        {Source("StartTime='0' Duration='0.5'", "FilePath='one'"), false},
        {Source("StartTime='0' Duration='9000'", "FilePath='one' StartTime='500' EndTime='500.5'"), false},
        {"<AudioSource StartTime='0' Duration='9000'/>", false},
        {Source("StartTime='0' Duration='9000'", "FilePath='one'", "<AudioTransforms><Other/></AudioTransforms>"),
            false},
        {"", false},
        {Source("StartTime='0' Duration='9000'", "FilePath='one' PlayOffset='99999'"), true},
    };
    for (auto& c : cases) {
        EXPECT_EQ(bool(Open(Document(c.source))), c.alone) << c.source;
        double duration = 0;
        // Beside a good source, a refused one must leave no trace: the length stays 2000, not
        // 9000, and the level at 500 ms stays 0.5. An accepted one adds its own 0.5 and makes it
        // 1.
        auto const overlay = Open(Document(c.source + good));
        overlay->get_audioDuration(&duration);
        EXPECT_EQ(duration, c.alone ? 9000 : 2000) << c.source;
        EXPECT_NEAR(ReadAll(*overlay, 1000)[24000], c.alone ? 1 : 0.5, 1e-4);
    }
    // One that stops in its midst is silent from there on, and the others go on.
    auto const sound =
        ReadAll(*Open(Document(Source("StartTime='0' Duration='2000'", "FilePath='damaged'") + good)), 2000);
    // Sample 10000 is at 208 ms, before the file breaks off at 500, so 0.25 + 0.5 is heard. Sample
    // 48000 is at 1000 ms, where only the good source is left.
    EXPECT_NEAR(sound[10000], 0.75, 1e-3);
    EXPECT_NEAR(sound[48000], 0.5, 1e-3);
}

TEST(Overlay, StaysClosedForOtherDocuments)
{
    AddMadeFile("one", {{}, 10000, [](double, int) { return 0.5; }});
    std::string const good = Document(Source("StartTime='0' Duration='2000'", "FilePath='one'"));
    // Replaces each occurrence, so opening and closing tags still match and the document stays
    // well formed. The loop ends because the new text does not contain the part sought.
    auto without = [&](std::string text, const std::string& part) {
        for (size_t at; (at = text.find(part)) != text.npos;)
            text.replace(at, part.size(), "Other");
        return text;
    };
    // Besides missing elements, anything before the root element, even an XML declaration or a
    // comment, is refused, and so is an output of 19 channels.
    for (auto& document : {std::string(), std::string("<"), "<?xml version='1.0'?>" + good, "<!-- -->" + good,
             without(good, "DestinationFormat"), without(good, "AudioFormat"), without(good, "AudioSources"),
             Document(Source("StartTime='0' Duration='2000'", "FilePath='one'"), {48000, 19, 16})}) {
        EXPECT_FALSE(Open(document)) << document;
        // A second object is opened directly, as the helper would return nothing. The refusal does
        // not show in the result of Open; calls afterwards still succeed, with a block that has
        // the length asked for but no samples, and with no format.
        auto const overlay = com::Create<CSonolayerClass>();
        EXPECT_EQ(overlay->Open(com::Bstr(document).Get()), S_OK);
        auto const block = Read(*overlay, 123);
        EXPECT_EQ(block->Duration(), 123);
        EXPECT_EQ(block->SampleCount(), 0);
        ComPtr<IUnknown> format;
        EXPECT_EQ(overlay->get_audioFormat(format.Out()), S_OK);
        EXPECT_FALSE(format);
        EXPECT_EQ(overlay->Seek(1000), S_OK);
    }

    auto const overlay = Open(good);
    // Lengths that are zero, negative, endless, not a number or far too great yield an empty
    // block.
    for (double time : {0.0, -5.0, std::nan(""), double(INFINITY), 1e300})
        EXPECT_EQ(Read(*overlay, time)->SampleCount(), 0) << time;
    // 40.7 * 48 is 1953.6, and the part of a sample is dropped.
    EXPECT_EQ(Read(*overlay, 40.7)->SampleCount(), 1953);
    EXPECT_EQ(overlay->ReadAudio(40, nullptr), E_POINTER);
    // The second document replaces the first.
    overlay->Open(nullptr);
    // A null document leaves the overlay closed, although it was ready before.
    EXPECT_EQ(Read(*overlay, 40)->SampleCount(), 0);
}

}
