// The overlay with files as users have them.

#include "tests/sonolayer/overlay/overlay.h"
#include "tests/support/media/files.h"

#include <cmath>

namespace {

using namespace overlay;

// One way of storing sound that FFmpeg can write. The ending also decides the container, as Make()
// puts it at the end of the path. The tests derive their tolerances from step.
struct Kind {
    std::string ending;
    std::vector<std::string> codec;
    // How exactly it keeps a sample.
    double step;
};

const Kind kWave8{"wav", {"-c:a", "pcm_u8"}, 0.02};
const Kind kWave16{"wav", {"-c:a", "pcm_s16le"}, 0.002};
const Kind kWave24{"wav", {"-c:a", "pcm_s24le"}, 0.002};
const Kind kFlac{"flac", {"-c:a", "flac"}, 0.002};
const Kind kMp3{"mp3", {"-c:a", "libmp3lame", "-b:a", "128k"}, 0.05};
const Kind kAac{"m4a", {"-c:a", "aac", "-b:a", "384k"}, 0.05};
const Kind kOgg{"ogg", {"-c:a", "libvorbis", "-q:a", "6"}, 0.05};

class Files : public testing::Test {
protected:
    // A file of so many milliseconds with this wave, written as FFmpeg writes formulas with the time t in seconds.
    std::string Make(const Kind& kind, int32_t rate, int32_t channels, double ms, const std::string& wave)
    {
        // The count gives each file a path of its own, so one test can hold several.
        std::string const path = folder_ / ("sound" + std::to_string(++count_) + "." + kind.ending);
        // FFmpeg's aevalsrc takes one formula per channel with | between them, so two channels
        // give wave|wave.
        std::string formulas = wave;
        for (int32_t i = 1; i < channels; i++)
            formulas += "|" + wave;
        std::vector<std::string> arguments{"ffmpeg", "-v", "error", "-f", "lavfi", "-i",
            "aevalsrc='" + formulas + "':s=" + std::to_string(rate) + ":d=" + std::to_string(ms / 1000)};
        arguments.insert(arguments.end(), kind.codec.begin(), kind.codec.end());
        arguments.push_back(path);
        OutputOf(arguments);
        return path;
    }

private:
    TemporaryFolder folder_;
    int count_ = 0;
};

// The pitch rises all the time, 200 * (1 + t / 30) Hz at t seconds, so sound taken from the wrong
// place doesn't match.
constexpr char kSweep[] = "0.5*sin(2*PI*200*(t+t*t/60))";

TEST_F(Files, SoundAtTheirPlace)
{
    struct {
        Kind kind;
        std::vector<int32_t> rates;
        std::vector<int32_t> channels;
    } const cases[] = {
        {kWave16, {8000, 11025, 22050, 44100, 48000, 96000}, {1, 2, 6}},
        {kWave8, {8000, 22050}, {1}},
        {kWave24, {44100, 96000}, {2}},
        {kFlac, {96000}, {6}},
        {kMp3, {8000, 11025, 22050, 44100, 48000}, {2}},
        {kAac, {11025, 44100, 96000}, {1, 6}},
        {kOgg, {8000, 22050, 44100, 48000}, {2}},
    };
    for (auto& c : cases) {
        for (int32_t rate : c.rates) {
            for (int32_t channels : c.channels) {
                SCOPED_TRACE(c.kind.codec[1] + " " + std::to_string(rate) + " Hz " + std::to_string(channels));
                auto const path = Make(c.kind, rate, channels, 2500, kSweep);
                // Sounds from 500 to 1500 ms, beginning 1000 ms into the file.
                auto const overlay = Open(
                    Document(Source("StartTime='500' Duration='1000'", "PlayOffset='1000' FilePath='" + path + "'")));
                ASSERT_TRUE(overlay);
                auto const sound = ReadAll(*overlay, 2000);
                // Single samples suffer in some coders, the tone as a whole does not.
                double difference = 0;
                // Goes through the second that sounds: i = 48 is 501 ms in the overlay and 1001 ms
                // in the file.
                for (int i = 0; i < 1000 * 48; i++)
                    difference += std::pow(sound[500 * 48 + i] - Sweep(1000 + i / 48.0), 2);
                // The root of the mean square over 48000 samples. The allowance grows as the rate
                // falls: 16 bit gives 0.001 + 260 / 8000 = 0.0335 at 8000 Hz, but 0.0064 at 48000
                // Hz.
                EXPECT_LT(std::sqrt(difference / 1000 / 48), c.kind.step / 2 + 520 * 0.5 / rate);
                // Silence is asked for before and after, except in the 5 ms next to the sound.
                EXPECT_LT(tones::Peak({&sound[0], 495 * 48}), 0.01);
                EXPECT_LT(tones::Peak({&sound[1505 * 48], 495 * 48}), 0.01);
            }
        }
    }
}

// A tone of whole periods: a gap, a click or padding of the codec would break it.
TEST_F(Files, LoopWithoutAGap)
{
    for (auto& kind : {kWave16, kFlac, kMp3, kAac, kOgg}) {
        for (int32_t rate : {44100, 48000}) {
            SCOPED_TRACE(kind.codec[1] + " " + std::to_string(rate));
            // One second holds 200 whole periods, so each round joins the next without a step. The
            // 20 seconds read below run over 19 joins.
            auto const path = Make(kind, rate, 2, 1000, "0.5*sin(2*PI*200*t)");
            auto const overlay = Open(Document(Source("StartTime='0' Duration='60000'", "FilePath='" + path + "'")));
            ASSERT_TRUE(overlay);
            auto const sound = ReadAll(*overlay, 20000);
            // Passes over the first 10 ms, where the tone begins.
            for (size_t i = 480; i < sound.size(); i++)
                ASSERT_NEAR(sound[i], Sine(i / 48.0, 200), 2 * kind.step) << "at " << i / 48.0;
        }
    }
}

TEST_F(Files, SoundTheSameWhetherSoughtOrReached)
{
    for (auto& kind : {kMp3, kAac, kOgg, kFlac}) {
        // AAC replaces some noise by other noise each time.
        double const step = kind.ending == "m4a" ? 20 : 1.01;
        auto const path = Make(kind, 44100, 2, 7000, kSweep);
        std::string const document = Document(Source("StartTime='250' Duration='30000'", "FilePath='" + path + "'"));
        // Played in one go from the start, this is what each seek below has to match.
        auto const reached = ReadAll(*Open(document), 30000);
        auto const overlay = Open(document);
        // The file starts at 250 and repeats every 7000 ms. So 400 ms read from 7123, 6990 or
        // 14000 run over a join, at 7250 or 14250, while 25000 lies 3750 ms into the fourth round.
        // The places go back as well as forward.
        for (double place : {25000.0, 7123.0, 0.0, 6990.0, 14000.0}) {
            overlay->Seek(place);
            auto const sought = tones::Channel(Read(*overlay, 400));
            auto const same = reached.begin() + media::SampleAt(48000, place);
            for (size_t i = 0; i < sought.size(); i++)
                ASSERT_NEAR(sought[i], same[i], step / 32768) << kind.ending << " at " << place << " and " << i;
        }
    }
}

TEST_F(Files, AreSilentAloneWhenDamaged)
{
    auto const good = Make(kWave16, 48000, 2, 4000, "0.25");
    auto const music = Make(kMp3, 44100, 2, 4000, kSweep);
    // Read before the loop below writes over the file.
    auto const whole = *base::ReadFile(music);
    std::string const clean = Source("StartTime='0' Duration='4000'", "FilePath='" + good + "'");
    std::string noise = whole.substr(0, 20000);
    // Arbitrary bytes, but the same on each run, follow the intact beginning.
    for (size_t i = 20000; i < whole.size(); i++)
        noise += static_cast<char>(i * 7919 >> 3);
    for (auto& content : {std::string(), std::string(5000, 'x'), whole.substr(0, 20000), noise}) {
        base::ReplaceFile(music, content);
        auto const overlay =
            Open(Document(clean + Source("StartTime='1000' Duration='3000' Amplify='10'", "FilePath='" + music + "'")));
        ASSERT_TRUE(overlay);
        auto const sound = ReadAll(*overlay, 4000);
        ASSERT_EQ(sound.size(), 192000u);
        // Sample 24000 is at 500 ms, before the damaged source starts.
        EXPECT_NEAR(sound[24000], 0.25, 1e-3);
        // The good source must go on throughout: each sample stays between 0.10 and 0.40, whatever
        // the damaged one adds.
        for (size_t i = 0; i < sound.size(); i++)
            ASSERT_NEAR(sound[i], 0.25, 0.15);
    }
}

}
