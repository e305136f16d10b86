/*
 * Checks the audio mixer against results worked out by hand. The tests build a mixer with given
 * percentages and a format, hand it one block for each stream, and look at the length, time stamp,
 * header or level of what comes back. The mixer keeps what one stream has left over for its next
 * call, so the order of calls on one mixer matters within a test. The expected levels follow 1 -
 * exp(-x / 2), where x is the weighted sum of the streams with full scale as 1.
 */
#include "platform/com/server.h"
#include "platform/media/formats.h"
#include "sonolayer/api/audio_mixer.h"
#include "tests/support/media/tones.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

using tones::Format;

// Six channels get a mask with six bits set, one for each loudspeaker; other counts get 0.
ComPtr<IKIVAudioFormat> FormatOf(const Format& format)
{
    auto made = com::Create<CKIVAudioFormat>();
    made->SetSampleRate(format.sample_rate);
    made->SetChannels(format.channels);
    made->SetSampleSize(format.bits);
    made->SetChannelMask(format.channels == 6 ? 0x3F : 0);
    return made;
}

// Takes one percentage for each stream, separated by spaces. A failed step is reported by EXPECT
// only, so the mixer is handed back even then.
ComPtr<IKIVAudioMixer> Mixer(const std::string& percentages, const Format& format = {44100, 1, 16})
{
    auto mixer = com::Create<CKIVAudioMixerClass>();
    VARIANT_BOOL accepted = VARIANT_FALSE;
    EXPECT_EQ(mixer->SetXml(com::Bstr("<AudioMixer pcAmplifyArray=\"" + percentages + "\" />").Get(), &accepted), S_OK);
    EXPECT_EQ(accepted, VARIANT_TRUE);
    EXPECT_EQ(mixer->SetFormat(FormatOf(format).Get()), S_OK);
    return mixer;
}

// Passes the blocks as an array of objects, in the order of the percentages. A block must come out
// even where a refusal is expected, so the callers can look at its size.
ComPtr<IKIVAudioData> Mix(
    IKIVAudioMixer& mixer, const std::vector<ComPtr<IKIVAudioData>>& blocks, HRESULT expected = S_OK)
{
    SAFEARRAY* const array = SafeArrayCreate(VT_UNKNOWN, {int32_t(blocks.size())});
    for (size_t i = 0; i < blocks.size(); i++)
        array->objects[i] = blocks[i];
    ComPtr<IUnknown> mixed;
    EXPECT_EQ(mixer.Transform(com::Variant::Array(array), mixed.Out()), expected);
    auto const block = mixed.As<IKIVAudioData>();
    EXPECT_TRUE(block);
    return block;
}

// Samples come as fractions of full scale, so 32768 turns them back into 16 bit steps. An empty
// block makes at() throw.
int32_t FirstSample(const ComPtr<IKIVAudioData>& block)
{
    return static_cast<int32_t>(std::lround(tones::Channel(block).at(0) * 32768));
}

// The format equals the default one of Mixer; 100 ms of it are 4410 samples.
ComPtr<IKIVAudioData> Level(int32_t sample, double ms = 100)
{
    return tones::Constant({44100, 1, 16}, ms, sample / 32768.0);
}

// Two streams of 20000 sum up to 40000 / 32768 = 1.2207, and 1 - exp(-0.6104) = 0.4568 is sample
// 14969. A lone 1000 gives 496 in the same way, and so does 2000 at 50 percent, with blanks around
// the number allowed.
TEST(KivAudioMixer, LimitsSoftly)
{
    EXPECT_EQ(FirstSample(Mix(*Mixer("100 100"), {Level(20000), Level(20000)})), 14969);
    EXPECT_EQ(FirstSample(Mix(*Mixer("100"), {Level(1000)})), 496);
    EXPECT_EQ(FirstSample(Mix(*Mixer(" 50.000000 "), {Level(2000)})), 496);
}

// The first call can mix only 100 ms, which leaves 100 ms of the second stream waiting.
TEST(KivAudioMixer, MixesAsFarAsAllStreamsGo)
{
    auto const mixer = Mixer("100 100");
    mixer->SetInitTime(1000);
    auto mixed = Mix(*mixer, {Level(1000, 100), Level(0, 200)});
    EXPECT_EQ(mixed->SampleCount(), 4410);
    EXPECT_EQ(mixed->TimeStamp(), 1000);
    // The first stream now has 150 ms and the second 100 + 100 ms, so 150 ms or 6615 samples come
    // out, stamped where the last block ended. The waiting silence fills samples 0 to 4409, and
    // the new level is heard from 4410 on.
    mixed = Mix(*mixer, {tones::SilentFor(150), Level(1000, 100)});
    EXPECT_EQ(mixed->SampleCount(), 6615);
    EXPECT_EQ(mixed->TimeStamp(), 1100);
    auto const samples = tones::Channel(mixed);
    EXPECT_EQ(samples[4409], 0);
    EXPECT_GT(samples[4410], 0);
}

TEST(KivAudioMixer, MarksTheLoudspeakersOfManyChannels)
{
    auto const mixed = Mix(*Mixer("100", {48000, 6, 24}), {tones::Constant({48000, 6, 24}, 10, 0.5)});
    EXPECT_EQ(mixed->Header().tag, 0xFFFE);
    EXPECT_EQ(mixed->Header().extra, 22);
    // In the extensible wave header the channel mask begins at byte 20, after 18 bytes of plain
    // header and 2 for the valid bits. It must be the mask that FormatOf has set.
    EXPECT_EQ(mixed->Data()[20], 0x3F);
    EXPECT_EQ(mixed->SampleCount(), 480);
    EXPECT_NEAR(tones::Channel(mixed, 5)[479], 1 - std::exp(-0.25), 1e-6);
}

// What a mixer gives for many loudspeakers has another header than other sound.
TEST(KivAudioMixer, JoinsSoundUnderEachHeader)
{
    Format const surround{48000, 6, 16};
    auto const marked = Mix(*Mixer("100", surround), {tones::Constant(surround, 10, 0.5)});
    auto const plain = tones::Constant(surround, 10, 0.5), longer = tones::Constant(surround, 20, 0.5);
    // Both orders are tried, as the kept rest and the new block can each be the one with the
    // longer header.
    for (auto& [first, second] : {std::pair(marked, plain), std::pair(plain, marked)}) {
        auto const mixer = Mixer("100 100", surround);
        // Only 5 of 10 ms are used, so 240 samples of the first header wait. With the 480 of the
        // other header they make the 720 expected next, while the second stream offers 960.
        EXPECT_EQ(Mix(*mixer, {first, tones::Constant(surround, 5, 0)})->SampleCount(), 240);
        EXPECT_EQ(Mix(*mixer, {second, longer})->SampleCount(), 720);
    }
}

// Stands for a block whose memory runs out just when the mixer asks it for an interface.
struct SoundWithoutMemory : com::Object<IUnknown> {
    HRESULT QueryInterface(const GUID&, void**) override { throw std::bad_alloc(); }
};

// The exception must not leave Transform: it becomes an error code, and an object is handed out
// all the same.
TEST(KivAudioMixer, TellsWantOfMemory)
{
    SAFEARRAY* const array = SafeArrayCreate(VT_UNKNOWN, {1});
    array->objects[0] = com::Make<SoundWithoutMemory>();
    ComPtr<IUnknown> mixed;
    EXPECT_EQ(Mixer("100")->Transform(com::Variant::Array(array), mixed.Out()), E_OUTOFMEMORY);
    EXPECT_TRUE(mixed);
}

// A refusal is S_FALSE and not an error code. Too few blocks, a missing block, no array at all, an
// array of two dimensions and one of bytes are refused alike.
TEST(KivAudioMixer, RefusesWhatDoesNotFit)
{
    auto const mixer = Mixer("100 100");
    EXPECT_EQ(Mix(*mixer, {Level(1)}, S_FALSE)->DataSize(), 0);
    EXPECT_EQ(Mix(*mixer, {Level(1), nullptr}, S_FALSE)->DataSize(), 0);
    ComPtr<IUnknown> mixed;
    EXPECT_EQ(mixer->Transform(com::Variant::Int(2), mixed.Out()), S_FALSE);
    EXPECT_EQ(mixer->Transform(com::Variant::Array(SafeArrayCreate(VT_UNKNOWN, {2, 1})), mixed.Out()), S_FALSE);
    EXPECT_EQ(mixer->Transform(com::Variant::Array(SafeArrayCreate(VT_UI1, {2})), mixed.Out()), S_FALSE);

    // Counts from 0 to 99 are taken, and the name must match in case.
    struct {
        const char* name;
        int32_t count;
        HRESULT expected;
    } const cases[] = {{"StreamCount", 100, S_FALSE}, {"StreamCount", -1, S_FALSE}, {"StreamCount", 99, S_OK},
        {"StreamCount", 0, S_OK}, {"streamcount", 1, S_FALSE}};
    for (auto& c : cases)
        EXPECT_EQ(mixer->SetAdditionalParam(com::Bstr(std::string_view(c.name)).Get(), com::Variant::Int(c.count)),
            c.expected);

    // Starts as true, so the test sees that a refusal really writes false.
    VARIANT_BOOL accepted = VARIANT_TRUE;
    for (auto text : {"<audiomixer/>", "<?xml version='1.0'?><AudioMixer/>", "<"}) {
        EXPECT_EQ(mixer->SetXml(com::Bstr(std::string_view(text)).Get(), &accepted), S_FALSE);
        EXPECT_EQ(accepted, VARIANT_FALSE);
    }
    // Refused here are a sample rate of 0 and a missing format.
    EXPECT_EQ(mixer->SetFormat(FormatOf({0, 2, 16}).Get()), S_FALSE);
    EXPECT_EQ(mixer->SetFormat(nullptr), S_FALSE);
}

}
