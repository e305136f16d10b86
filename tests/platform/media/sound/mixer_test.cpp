/*
 * Checks sound conversion and mixing by feeding in generated tones and reading back the samples.
 * The converter gets a fixed output format and then one block after another, since its resampler
 * keeps a remainder between calls. The mixer is given percentages, format and start time, then a
 * list with one block or null for each stream at every call. The first stream sets the length of
 * the result, and what is left of a longer one waits for the next call.
 */
#include "platform/com/server.h"
#include "platform/media/sound.h"
#include "tests/support/media/tones.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

using tones::Format;

ComPtr<IAudioCompress4> Converter(const Format& format)
{
    auto converter = com::Create<AudioCompress4>();
    EXPECT_EQ(converter->SetOutputFormat(format.sample_rate, format.channels, format.bits, 0), S_OK);
    return converter;
}

// A tone keeps its level, its pitch and, to a tenth of a sample, its place.
TEST(AudioConverter, KeepsTheTone)
{
    Format const output{48000, 2, 16};
    for (int32_t rate : {8000, 11025, 22050, 44100, 48000, 96000}) {
        for (int32_t channels : {1, 2, 6}) {
            for (int32_t bits : {8, 16, 24, 32}) {
                auto converter = Converter(output);
                auto const tone = tones::Sine({rate, channels, bits}, 1000, 500);
                std::vector<double> left, right;
                // The phase runs on across the five blocks, so a resampler that started afresh
                // with each block would show up as a jump in the sine.
                for (int part = 0; part < 5; part++) {
                    auto block = tones::Make({rate, channels, bits}, 200, [&](double ms, int) {
                        return 0.5 * std::sin(2 * 3.14159265358979 * 500 * (ms + part * 200) / 1000);
                    });
                    auto const converted = converter->Convert(block.Get());
                    ASSERT_EQ(converted->SampleRate(), 48000);
                    for (auto [samples, channel] : {std::pair(&left, 0), std::pair(&right, 1)}) {
                        auto const more = tones::Channel(converted, channel);
                        samples->insert(samples->end(), more.begin(), more.end());
                    }
                }
                EXPECT_GT(left.size(), 47500u);
                // The sine changes by at most 0.5 * 2 * pi * 500 / 48000 = 0.033 a sample, so
                // 0.002 allows a shift of about 0.06 samples. Rounding to 8 bits alone is coarser
                // than that.
                double const step = bits == 8 ? 0.02 : 0.002;
                for (size_t i = 2000; i < left.size(); i++) {
                    double const expected = 0.5 * std::sin(2 * 3.14159265358979 * 500 * i / 48000);
                    ASSERT_NEAR(left[i], expected, step)
                        << rate << " Hz, " << channels << " channels, " << bits << " bits";
                    ASSERT_NEAR(right[i], expected, step);
                }
            }
        }
    }
}

TEST(AudioConverter, PassesItsOwnFormatAndJoinsOthers)
{
    auto converter = Converter({48000, 2, 16});
    auto const own = tones::Sine({}, 100, 500);
    EXPECT_EQ(converter->Convert(own.Get()), own);
    // What the resampler still holds comes before sound of another format.
    auto const first = converter->Convert(tones::Sine({44100, 2, 16}, 100, 500).Get());
    EXPECT_LT(first->SampleCount(), 4800);
    // Both blocks last 100 ms, or 4800 samples at 48000 Hz, so the held remainder has to come out
    // with the second and nothing may be lost.
    EXPECT_EQ(first->SampleCount() + converter->Convert(own.Get())->SampleCount(), 9600);
    EXPECT_EQ(converter->Convert(tones::SilentFor(50).Get())->SampleCount(), 2400);

    EXPECT_EQ(converter->Convert(nullptr), nullptr);
    for (auto [rate, channels, bits] : {std::tuple(0, 2, 16), std::tuple(48000, 0, 16), std::tuple(48000, 2, 12)})
        EXPECT_NE(converter->SetOutputFormat(rate, channels, bits, 0), S_OK);
    // A refused format also ends the earlier one: the block that passed through before now gives
    // null.
    EXPECT_EQ(converter->Convert(own.Get()), nullptr);
}

ComPtr<IAudioMixer> Mixer(const std::string& percentages)
{
    auto mixer = com::Create<AudioMixer>();
    EXPECT_TRUE(mixer->SetXml("<AudioMixer pcAmplifyArray=\"" + percentages + "\" />"));
    mixer->SetFormat(media::DvdAudioFormat().Get());
    mixer->SetStartTime(1000);
    return mixer;
}

TEST(AudioMixer, IsAsLongAsTheFirstStream)
{
    auto mixer = Mixer("100.0 50.0 100.0 ");
    auto const main = tones::Constant({}, 40, 0.25);
    // 0.25 at 100 % plus 0.5 at 50 % is 0.5 for 40 ms, or 1920 samples; the null stream adds
    // nothing.
    auto mixed = mixer->Mix(std::vector{main, tones::Constant({}, 60, 0.5), ComPtr<IKIVAudioData>()});
    EXPECT_EQ(mixed->TimeStamp(), 1000);
    EXPECT_EQ(tones::Channel(mixed), std::vector<double>(1920, 0.5));

    // 20 ms of the second stream are left; the third joins late.
    mixed = mixer->Mix(std::vector{main, ComPtr<IKIVAudioData>(), tones::Constant({}, 40, 0.125)});
    EXPECT_EQ(mixed->TimeStamp(), 1040);
    auto const samples = tones::Channel(mixed);
    // The sum is 0.25 + 0.25 + 0.125 up to sample 960, which is 20 ms, and 0.25 + 0.125 from
    // there.
    EXPECT_EQ(samples[959], 0.625);
    EXPECT_EQ(samples[960], 0.375);

    // Nothing from before a seek is heard after it.
    mixer->Mix(std::vector{main, tones::Constant({}, 400, 0.5), ComPtr<IKIVAudioData>()});
    // The call before left 360 ms of the second stream waiting, and setting the time has to drop
    // them.
    mixer->SetStartTime(0);
    mixed = mixer->Mix(std::vector{main, ComPtr<IKIVAudioData>(), ComPtr<IKIVAudioData>()});
    EXPECT_EQ(tones::Channel(mixed), std::vector<double>(1920, 0.25));
}

TEST(AudioMixer, TurnsDownWhatIsTooLoudAndRefusesOtherTexts)
{
    auto mixer = Mixer("100 100");
    auto const loud = tones::Constant({}, 40, 0.75);
    EXPECT_NEAR(tones::Peak(tones::Channel(mixer->Mix(std::vector{loud, loud}))), 1, 1e-4);
    // Without a block of the first stream there is no length to mix to, even though the second has
    // sound.
    EXPECT_EQ(mixer->Mix(std::vector{ComPtr<IKIVAudioData>(), loud}), nullptr);
    EXPECT_FALSE(mixer->SetXml("<audiomixer pcAmplifyArray='100'/>"));
    EXPECT_EQ(mixer->Mix(std::vector{loud, loud}), nullptr);
}

}
