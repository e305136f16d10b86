/*
 * Turns PCM samples of 8, 16, 24 or 32 bits into doubles and back. A sample first goes into the
 * upper bits of a 32-bit integer, so one scale of 2^31 serves all four sizes. The size is looked
 * up once for a block and reaches the loops as a compile-time constant, which keeps that choice
 * out of them.
 */
#include "pcm.h"

#include "platform/base/vectorize.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>

namespace media {
namespace {

static_assert(std::endian::native == std::endian::little);

// How a sample of so many bytes lies in the upper bits of 32.
template <int Bytes>
int32_t Load(const uint8_t* sample)
{
    // 8-bit PCM is unsigned with silence at 0x80. Flipping the top bit makes it signed: 0x80 gives
    // 0 and 0xFF gives 0x7F000000.
    if constexpr (Bytes == 1) {
        return static_cast<int32_t>(uint32_t(*sample ^ 0x80) << 24);
    } else {
        uint32_t value = 0;
        // On a little-endian machine the last bytes are the highest, so the sample's sign bit
        // becomes bit 31. The 24-bit bytes 00 00 40 give 0x40000000, which is 0.5.
        std::memcpy(reinterpret_cast<uint8_t*>(&value) + 4 - Bytes, sample, Bytes);
        return static_cast<int32_t>(value);
    }
}

template <int Bytes>
void Store(int32_t value, uint8_t* sample)
{
    if constexpr (Bytes == 1)
        *sample = static_cast<uint8_t>(uint32_t(value) >> 24) ^ 0x80;
    else
        std::memcpy(sample, reinterpret_cast<uint8_t*>(&value) + 4 - Bytes, Bytes);
}

constexpr double kFullScale = 2147483648.0;

// Without a branch, so that many samples are turned at once.
int32_t ToInt(double sample)
{
    double scaled = sample * kFullScale;
    scaled = scaled > -kFullScale ? scaled : -kFullScale;
    // 1.0 would become 2^31, one more than an int32_t holds, and is clipped to 2147483647.
    scaled = scaled < kFullScale - 1 ? scaled : kFullScale - 1;
    return static_cast<int32_t>(scaled + std::copysign(0.5, scaled));
}

template <int Bytes>
VECTORIZED void ReadAll(const uint8_t* __restrict source, double* __restrict samples, size_t count)
{
    for (size_t i = 0; i < count; i++)
        samples[i] = Load<Bytes>(source + i * Bytes) * (1 / kFullScale);
}

template <int Bytes>
VECTORIZED void WriteAll(const double* __restrict samples, uint8_t* __restrict target, size_t count)
{
    for (size_t i = 0; i < count; i++)
        Store<Bytes>(ToInt(samples[i]), target + i * Bytes);
}

// Calls the function with the bytes of a sample as a constant; false for sizes that PCM does not have.
template <class Function>
bool WithSampleBytes(int32_t bits, Function function)
{
    switch (bits) {
    case 8:
        function(std::integral_constant<int, 1>());
        return true;
    case 16:
        function(std::integral_constant<int, 2>());
        return true;
    case 24:
        function(std::integral_constant<int, 3>());
        return true;
    case 32:
        function(std::integral_constant<int, 4>());
        return true;
    default:
        return false;
    }
}

}

void ReadSamples(const IKIVAudioData& block, std::vector<double>& samples)
{
    samples.resize(size_t(block.SampleCount()) * block.Channels());
    bool const known = WithSampleBytes(
        block.SampleSize(), [&](auto bytes) { ReadAll<bytes>(block.Samples(), samples.data(), samples.size()); });
    // The vector already has its full size here; clearing it keeps zeros from passing for sound.
    if (!known)
        samples.clear();
}

void WriteSamples(std::span<const double> samples, IKIVAudioData& block)
{
    // Counts samples of all channels. If fewer come than the block holds, its remaining bytes stay
    // as they were.
    size_t const count = std::min(samples.size(), size_t(block.SampleCount()) * block.Channels());
    WithSampleBytes(
        block.SampleSize(), [&](auto bytes) { WriteAll<bytes>(samples.data(), block.WritableSamples(), count); });
}

}
