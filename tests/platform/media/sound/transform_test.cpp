/*
 * Runs generated waves through sound effects described in XML and measures level, pitch, length
 * and echo of what comes out. A test builds the text with Effect, loads it with Transform and
 * sends the wave with Through, which cuts it into blocks of 200 ms and joins the results. The
 * effects keep state and their own clock from block to block, so each case starts with a new
 * transform. Positions in the results are counted in samples, 48 to the millisecond in the default
 * format.
 */
#include "platform/com/server.h"
#include "platform/media/sound.h"
#include "tests/support/media/tones.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

using tones::Format;

ComPtr<IAudioTransform> Transform(const std::string& xml)
{
    auto transform = com::Create<AudioTransform>();
    EXPECT_TRUE(transform->SetXml(xml)) << xml;
    return transform;
}

// Both arguments go into the text as they are, so they must be complete attributes with quotes.
// Without a timeline the effect has no begin or end and acts on the whole sound.
std::string Effect(const std::string& name, const std::string& attributes, const std::string& timeline = "")
{
    return "<AudioTransform-" + name + " " + attributes + "><timeline " + timeline + "/></AudioTransform-" + name + ">";
}

// What comes out when the wave goes in, in blocks of 200 ms.
std::vector<double> Through(IAudioTransform& transform, const Format& format, double ms,
    const std::function<double(double ms, int channel)>& wave, int channel = 0)
{
    std::vector<double> result;
    // Whole blocks are sent, so the length is rounded up: 260 ms become two blocks, or 400 ms. The
    // result may be shorter or longer than the input when an effect holds sound back or changes
    // its length.
    for (double begin = 0; begin < ms; begin += 200) {
        auto const block = tones::Make(format, 200, [&](double time, int c) { return wave(begin + time, c); });
        auto const part = tones::Channel(transform.Transform(block.Get()), channel);
        result.insert(result.end(), part.begin(), part.end());
    }
    return result;
}

// The peak of 0.4 leaves room for effects that add to the sound, and it is the amplitude that the
// pitch and filter tests measure against.
double Tone(double ms, double frequency)
{
    return 0.4 * std::sin(2 * 3.14159265358979 * frequency * ms / 1000);
}

const char* const kCatalogue[] = {"Amplify", "BandFilters", "Flanger", "Chorus", "Compressor", "Expander", "Delay",
    "Phaser", "Fade", "Invert", "NoiseRemover", "Normalize", "PitchShift", "Reverb", "Silence", "TimeStretch",
    "Vibrato", "WahWah", "Resample", "Envelope", "Equalizer"};

TEST(AudioTransform, ChangesTheVolume)
{
    // The gain of Amplify is exp(value / 20), not a power of ten: exp(-13.862944 / 20) = 0.5 turns
    // 0.4 into 0.2. At -100 the formula would leave 0.0027, more than the tolerance, so that value
    // has to mean silence.
    struct {
        std::string xml;
        // The fade from 0 to 100 % between 200 and 600 ms is a quarter done at 300 ms, hence 0.4 *
        // 0.25 = 0.1. An envelope holds its first value before the first point and its last one
        // after the end, and two points at the same time make a jump. With a fade-in of 200 ms,
        // Silence is half in force at 100 ms and leaves 0.2. Channel mask 2 spares channel 0,
        // which is the one read here.
        double ms, expected;
    } const cases[] = {
        // Half, double and no volume as projects write them.
        {Effect("Amplify", "dbAmplify='-13.862944'"), 100, 0.2},
        {Effect("Amplify", "dbAmplify='13.862944'"), 100, 0.8},
        {Effect("Amplify", "dbAmplify='-100'"), 100, 0},
        {Effect("Silence", "", "begin='500' end='600'"), 499, 0.4},
        {Effect("Silence", "", "begin='500' end='600'"), 501, 0},
        {Effect("Silence", "", "begin='500' end='600'"), 601, 0.4},
        {Effect("Invert", ""), 100, -0.4},
        {Effect("Fade", "Type='0' pcAmplifyBegin='0' pcAmplifyEnd='100'", "begin='200' end='600'"), 300, 0.1},
        {Effect("Fade", "Type='0' pcAmplifyBegin='100' pcAmplifyEnd='0'", "begin='200' end='600'"), 500, 0.1},
        {Effect("Fade", "Type='99' pcAmplifyBegin='100' pcAmplifyEnd='0'", "begin='200' end='600'"), 700, 0.4},
        {Effect("Envelope", "TimeArray='100 300 300 ' pcAmplifyArray='0 100 200 '"), 50, 0},
        {Effect("Envelope", "TimeArray='100 300 300 ' pcAmplifyArray='0 100 200 '"), 200, 0.2},
        {Effect("Envelope", "TimeArray='100 300 300 ' pcAmplifyArray='0 100 200 '"), 900, 0.8},
        {Effect("Envelope", "SplineType='1' TimeArray='0 400' pcAmplifyArray='0 100'"), 200, 0.2},
        // An effect that comes and goes.
        {Effect("Silence", "", "begin='0' end='1000' fadein='200' fadeout='200'"), 100, 0.2},
        {Effect("Silence", "", "begin='0' end='1000' fadein='200' fadeout='200'"), 900, 0.2},
        {Effect("Silence", "", "begin='0' end='1000' channelmask='2'"), 500, 0.4},
    };
    for (auto& c : cases) {
        auto const changed = Through(*Transform(c.xml), {}, 1000, [](double, int) { return 0.4; });
        ASSERT_EQ(changed.size(), 48000u);
        EXPECT_NEAR(changed[size_t(c.ms * 48)], c.expected, 1e-4) << c.xml << " at " << c.ms;
    }
}

TEST(AudioTransform, FollowsItsOwnTimeAndNotTheStamps)
{
    auto transform = Transform(Effect("Silence", "", "begin='0' end='100'"));
    // The clock starts at -50, so the effect's 0 to 100 ms lie at 50 to 150 ms of the block,
    // samples 2400 to 7199. The stamp of 70000 would put the block far behind the effect.
    transform->Seek(-50);
    auto block = tones::Constant({}, 200, 0.5);
    block->SetTimeStamp(70000);
    auto const changed = tones::Channel(transform->Transform(block.Get()));
    EXPECT_EQ(changed[2399], 0.5);
    EXPECT_EQ(changed[2400], 0);
    EXPECT_EQ(changed[7199], 0);
    EXPECT_EQ(changed[7200], 0.5);
}

TEST(AudioTransform, KnowsTheWholeCatalogueAndNothingElse)
{
    // Empty attributes make each effect run on its defaults, and the formats include mono with 8
    // bits and an odd count of nine channels.
    for (auto name : kCatalogue) {
        for (Format const format : {Format{48000, 2, 16}, {22050, 1, 8}, {96000, 6, 24}, {48000, 9, 16}}) {
            auto transform = Transform("<AudioTransforms>" + Effect(name, "") + "</AudioTransforms>");
            auto const changed = Through(*transform, format, 4000, [](double ms, int) { return Tone(ms, 440); });
            // Those that look ahead hold back some of it.
            EXPECT_GT(changed.size(), size_t(format.sample_rate) * 2) << name;
            EXPECT_LE(tones::Peak(changed), 1) << name;
        }
    }
    auto transform = com::Create<AudioTransform>();
    // An empty list is valid and changes nothing in the sound's description, while an unknown name
    // spoils the whole text, even inside a list.
    EXPECT_TRUE(transform->SetXml("<AudioTransforms/>"));
    for (auto text :
        {"", "<", "<AudioTransform-Unknown/>", "<AudioTransforms><AudioTransform-Amplif/></AudioTransforms>"})
        EXPECT_FALSE(transform->SetXml(text)) << text;
}

// The effect only acts in its own time, to the sample, and keeps the sound's length.
TEST(AudioTransform, LeavesTheRestAlone)
{
    for (auto name : kCatalogue) {
        // These two change the length of the sound, so nothing after the effect would be at its
        // old place. The name is compared as a string because comparing two char pointers would
        // only compare addresses.
        if (name == std::string("TimeStretch") || name == std::string("Resample"))
            continue;
        auto transform = Transform(Effect(name, "", "begin='1000' end='3000'"));
        auto wave = [](double ms, int) { return Tone(ms, 440); };
        auto const changed = Through(*transform, {}, 5000, wave);
        // The full length shows that whatever an effect holds back while it acts comes out again
        // before the input ends.
        ASSERT_EQ(changed.size(), 5 * 48000u) << name;
        auto const same = tones::Channel(tones::Make({}, 5000, wave));
        // The second before the effect and the two seconds after it must match exactly, with no
        // tolerance for rounding.
        EXPECT_TRUE(std::equal(changed.begin(), changed.begin() + 48000, same.begin())) << name;
        EXPECT_TRUE(std::equal(changed.begin() + 3 * 48000, changed.end(), same.begin() + 3 * 48000)) << name;
    }
}

TEST(AudioTransform, ChangesNothingWithoutStrength)
{
    auto const wave = [](double ms, int) { return Tone(ms, 440); };
    auto const same = tones::Channel(tones::Make({}, 3000, wave));
    for (auto [name, attributes] : {std::pair("Reverb", "Level='0'"), {"Delay", "Level='0'"}, {"Flanger", "Depth='0'"},
             {"Vibrato", "Depth='0'"}, {"Compressor", "Ratio='1'"}, {"Expander", "Ratio='1'"},
             {"Normalize", "MaxGain='1'"}, {"PitchShift", "HalfTones='0'"}, {"Amplify", "dbAmplify='0'"}}) {
        // The first end leaves a stretch of only 17.3 ms that stops between two samples, the
        // second falls on a block border, and the third lies 1 ms before one.
        for (const char* end : {"517.3", "1400", "2599"}) {
            auto transform = Transform(Effect(name, attributes, std::string("begin='500' end='") + end + "'"));
            auto const changed = Through(*transform, {}, 3000, wave);
            ASSERT_EQ(changed.size(), same.size()) << name;
            double most = 0;
            for (size_t i = 0; i < same.size(); i++)
                most = std::max(most, std::abs(changed[i] - same[i]));
            EXPECT_LT(most, 0.01) << name << end;
        }
    }
}

// Filters work on stretches of their own length.
TEST(AudioTransform, TakesTheShortestSounds)
{
    for (auto name : kCatalogue) {
        // These are less than five samples and 3840 samples, both inside a single block.
        for (double const ms : {0.1, 80.0}) {
            auto transform = Transform(Effect(name, "", "begin='0' end='" + std::to_string(ms) + "'"));
            auto const changed = Through(*transform, {}, 200, [](double ms, int) { return Tone(ms, 440); });
            // An effect may shorten its own stretch, but the sound after it has to remain: for 80
            // ms that is 120 * 48 = 5760 samples.
            EXPECT_GE(changed.size(), size_t((200 - ms) * 48)) << name << ms;
            EXPECT_LE(tones::Peak(changed), 1) << name << ms;
        }
    }
}

TEST(AudioTransform, StretchesTimeAtTheSamePitch)
{
    for (int rate : {1, 25, 50, 90, 123, 200, 1000}) {
        auto transform =
            Transform(Effect("TimeStretch", "Rate='" + std::to_string(rate) + "'", "begin='0' end='4000'"));
        auto const changed = Through(*transform, {}, 4200, [](double ms, int) { return Tone(ms, 1000); });
        // Rate is a percentage of the speed, so 200 halves the 192000 samples and 25 makes 768000
        // of them. The last 200 ms of input lie behind the effect and add their 9600 samples
        // unchanged.
        double const stretched = 4000 * 48 * 100.0 / rate;
        EXPECT_NEAR(changed.size(), stretched + 200 * 48, stretched * 0.006 + 480) << rate;
        // Only the middle half is measured, which keeps the edges of the stretch and the plain
        // sound behind it out of the result.
        std::span const middle(changed.begin() + size_t(stretched / 4), size_t(stretched / 2));
        EXPECT_NEAR(tones::AmplitudeAt(middle, 48000, 1000), 0.4, 0.05) << rate;
    }
}

TEST(AudioTransform, ChangesThePitch)
{
    struct {
        std::string xml;
        // Twelve half tones are an octave, a factor of two, and playing at 150 % raises 1000 Hz to
        // 1500 Hz.
        double frequency;
    } const cases[] = {
        {Effect("PitchShift", "HalfTones='12'"), 2000},
        {Effect("PitchShift", "HalfTones='-12'"), 500},
        {Effect("Resample", "Rate='150'"), 1500},
    };
    for (auto& c : cases) {
        auto changed = Through(*Transform(c.xml), {}, 4000, [](double ms, int) { return Tone(ms, 1000); });
        // The first second is left out so that the start of the effect does not count.
        changed.erase(changed.begin(), changed.begin() + 48000);
        EXPECT_NEAR(tones::AmplitudeAt(changed, 48000, c.frequency), 0.4, 0.05) << c.xml;
        // The tone must have moved, not merely gained a second one beside the old pitch.
        EXPECT_LT(tones::AmplitudeAt(changed, 48000, 1000), 0.01) << c.xml;
    }
}

TEST(AudioTransform, FiltersFrequencies)
{
    struct {
        std::string xml;
        // Each of the three tones goes in at 0.2. A low or high pass leaves 0.2 / sqrt(2) = 0.14
        // at its own frequency. The equalizer's gains are common decibels, so 6 doubles 0.2 to 0.4
        // and -6 halves it to 0.1.
        double at_100, at_1000, at_8000;
    } const cases[] = {
        {Effect("BandFilters", "Type='0' Frequency='1000' Width='1'"), 0.02, 0.2, 0.02},
        {Effect("BandFilters", "Type='1' Frequency='1000' Width='1'"), 0.2, 0, 0.2},
        {Effect("BandFilters", "Type='2' Frequency='1000'"), 0.2, 0.14, 0.003},
        {Effect("BandFilters", "Type='3' Frequency='1000'"), 0.002, 0.14, 0.2},
        {Effect("Equalizer", "FrequencyArray='1000 8000' dbGainArray='6 -6'"), 0.2, 0.4, 0.1},
    };
    for (auto& c : cases) {
        auto changed = Through(*Transform(c.xml), {}, 2000,
            [](double ms, int) { return (Tone(ms, 100) + Tone(ms, 1000) + Tone(ms, 8000)) / 2; });
        changed.erase(changed.begin(), changed.begin() + 24000);
        EXPECT_NEAR(tones::AmplitudeAt(changed, 48000, 100), c.at_100, 0.02) << c.xml;
        EXPECT_NEAR(tones::AmplitudeAt(changed, 48000, 1000), c.at_1000, 0.02) << c.xml;
        EXPECT_NEAR(tones::AmplitudeAt(changed, 48000, 8000), c.at_8000, 0.02) << c.xml;
    }
}

TEST(AudioTransform, EvensOutLoudAndSoft)
{
    // Dividing by Tone's own 0.4 makes level the true amplitude. The first half of the output is
    // dropped, as the effect needs time to settle on a gain.
    auto amplitude = [](const std::string& xml, double level) {
        auto changed = Through(*Transform(xml), {}, 8000, [&](double ms, int) { return level * Tone(ms, 1000) / 0.4; });
        changed.erase(changed.begin(), changed.begin() + changed.size() / 2);
        return tones::AmplitudeAt(changed, 48000, 1000);
    };
    // Four times louder going in is much less than that coming out.
    std::string const compressor = Effect("Compressor", "dbThreshold='-30' Ratio='4'");
    // Both levels are above the threshold, so at a ratio of 4 a factor of 4 shrinks to its fourth
    // root, about 1.41.
    EXPECT_LT(amplitude(compressor, 0.8) / amplitude(compressor, 0.2), 1.6);
    std::string const expander = Effect("Expander", "dbThreshold='-20' Ratio='4'");
    // The levels differ by a factor of 20 going in, and the expander must at least double that.
    EXPECT_GT(amplitude(expander, 0.4) / amplitude(expander, 0.02), 40);
}

TEST(AudioTransform, NormalizesFromBeginningToEndHoweverShort)
{
    for (double const ms : {60, 400, 1000, 2200, 8000}) {
        auto transform = Transform(Effect("Normalize", "", "begin='0' end='" + std::to_string(ms) + "'"));
        auto const changed = Through(*transform, {}, ms + 200, [](double ms, int) { return Tone(ms, 1000) / 2; });
        // Windows of 30 ms at the start, the middle and the very end must all reach the same peak,
        // so the gain may not creep up slowly. At 60 ms the last two windows coincide.
        for (double const begin : {0.0, ms / 2, ms - 30})
            EXPECT_NEAR(tones::Peak({changed.begin() + size_t(begin * 48), 30 * 48}), 0.95, 0.08) << ms << begin;
    }
}

TEST(AudioTransform, Echoes)
{
    // The click lasts 1 ms, or 48 samples, and the checks read the eleventh of them to stay clear
    // of its edges.
    auto const click = [](double ms, int) { return ms >= 100 && ms < 101 ? 0.5 : 0; };
    auto const delay = Through(*Transform(Effect("Delay", "Delay='300' Level='0.5'")), {}, 1000, click);
    EXPECT_NEAR(delay[100 * 48 + 10], 0.5, 0.01);
    EXPECT_NEAR(delay[400 * 48 + 10], 0.25, 0.01);
    // There is one echo and no echo of the echo, which would come at 700 ms.
    EXPECT_NEAR(delay[700 * 48 + 10], 0, 0.01);

    auto const room = Through(*Transform(Effect("Reverb", "Time='1'")), {}, 2000, click);
    // Gives the peak of the 100 ms from ms on; the reverb's tail swings, so a single sample would
    // say little about it.
    auto level = [&](int ms) { return tones::Peak({room.begin() + ms * 48, room.begin() + (ms + 100) * 48}); };
    EXPECT_NEAR(room[100 * 48 + 10], 0.5, 0.05);
    EXPECT_GT(level(150), 0.01);
    EXPECT_GT(level(150), 2 * level(600));
    EXPECT_LT(level(1300), 0.001);
}

TEST(AudioTransform, RemovesNoiseButNotTheTone)
{
    uint32_t state = 1;
    // The unsigned state wraps around on overflow, which gives the same noise on every run. Read
    // as signed and divided by 2^31 it lies between -1 and 1, so the noise stays within 0.003.
    auto noise = [&] { return (int32_t(state = state * 1664525 + 1013904223)) / 2147483648.0 * 0.003; };
    auto transform = Transform(Effect("NoiseRemover", "dbReduction='20' dbNoise='-50'"));
    auto changed =
        Through(*transform, {}, 4000, [&](double ms, int) { return noise() + (ms < 2000 ? Tone(ms, 1000) : 0); });
    EXPECT_NEAR(tones::AmplitudeAt({changed.begin() + 24000, changed.begin() + 72000}, 48000, 1000), 0.4, 0.01);
    // The tone stops at 2 s and the check starts at 3 s, where noise alone is left and has to be
    // below half its peak.
    EXPECT_LT(tones::Peak({changed.begin() + 144000, changed.end()}), 0.0015);
}

}
