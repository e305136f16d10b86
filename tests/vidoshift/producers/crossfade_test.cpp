/*
 * Checks the mixing of two blocks of sound by looking at the top byte of their samples, which lets
 * one set of expected values serve all four sample sizes.
 */
#include "vidoshift/producers/transition_producer.h"

#include <cstring>
#include <gtest/gtest.h>

namespace vidoshift {
namespace {

// Every sample has the same value, its upper 8 bits given.
ComPtr<IKIVAudioData> Level(int bits, int upper, int32_t samples)
{
    auto const block = media::MakeAudio(48000, 2, bits, samples);
    int const size = bits / 8;
    // The last byte of a little-endian sample is its highest. Samples of 8 bits are unsigned with
    // silence at 128, hence the shift.
    for (int i = 0; i < samples * 2; i++)
        block->WritableSamples()[i * size + size - 1] = static_cast<uint8_t>(size == 1 ? upper + 128 : upper);
    return block;
}

int UpperBits(const IKIVAudioData& block, int sample)
{
    int const size = block.SampleSize() / 8;
    uint8_t const byte = block.Samples()[sample * 2 * size + size - 1];
    return size == 1 ? byte - 128 : static_cast<int8_t>(byte);
}

}

TEST(Crossfade, GoesEvenlyFromOneSoundToTheOtherAtEverySampleSize)
{
    for (int const bits : {8, 16, 24, 32}) {
        // The fade begins half way, so 100 and -100 cancel out. Sample 399 is 8.3 ms later: 100 *
        // 0.4917 - 100 * 0.5083 is about -1.7. From sample 400 on the second sound has ended and
        // the first is left at full strength.
        auto const mixed = Crossfade(Level(bits, 100, 480), Level(bits, -100, 400), 500, 1000);
        ASSERT_TRUE(mixed);
        EXPECT_EQ(mixed->SampleCount(), 480);
        EXPECT_NEAR(UpperBits(*mixed, 0), 0, 1) << bits;
        EXPECT_NEAR(UpperBits(*mixed, 399), -2, 1) << bits;
        EXPECT_EQ(UpperBits(*mixed, 400), 100) << bits;
        EXPECT_EQ(UpperBits(*Crossfade(Level(bits, 100, 48), Level(bits, -100, 48), 0, 1000), 0), 100) << bits;
    }
    // Blocks of different sample sizes are not mixed; the result is null.
    EXPECT_FALSE(Crossfade(Level(8, 0, 9), Level(16, 0, 9), 0, 1000));
}

}
