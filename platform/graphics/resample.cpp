/*
 * Resizes in two passes of integer arithmetic, down the columns and then along the rows. MakeTaps
 * works out beforehand, for each side, which old pixels a new one draws on and with what weights.
 * For each target row, AddRow sums the weighted old rows, FinishRow brings the sums to an
 * intermediate precision, and ShrinkRow combines the columns into bytes. Pictures with
 * transparency go through a premultiplied copy and are turned back afterwards.
 */
#include "resample.h"

#include "platform/base/vectorize.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <vector>

namespace graphics {
namespace {

// A weight of 1 is 16384, which leaves room in int16_t for weights slightly above 1. In the second
// pass 255 << 6 times 16384 is about 267 million, well within int32_t.
constexpr int kWeightBits = 14;
// Extra precision of the colours between the two passes.
constexpr int kExtraBits = 6;

// A new pixel is `spread` old ones wide.
double Weight(Filter filter, double distance, double spread)
{
    // The overlap of an old pixel with the new one. With a spread of 2.5, an old pixel at distance
    // 0 counts fully and one at distance 1 counts 1.75 - 1 = 0.75.
    if (filter == Filter::Area)
        return std::clamp((spread + 1) / 2 - std::abs(distance), 0.0, 1.0);
    double const x = std::abs(distance) / spread;
    if (filter == Filter::Linear)
        return std::max(0.0, 1 - x);
    // The Catmull-Rom curve. It is negative between 1 and 2, so results can leave the range of a
    // byte and both passes have to clamp.
    if (x < 1)
        return (1.5 * x - 2.5) * x * x + 1;
    return x < 2 ? ((-0.5 * x + 2.5) * x - 4) * x + 2 : 0;
}

// For each new pixel along one side: the first old one it covers, and the weight of each.
struct Taps {
    // The same for each new pixel, so the weights can lie in one flat array; unused places hold 0.
    int32_t count;
    std::vector<int32_t> first;
    std::vector<int16_t> weights;

    const int16_t* WeightsOf(int32_t i) const { return &weights[size_t(i) * count]; }
};

Taps MakeTaps(double begin, double extent, int32_t old_size, int32_t new_size, Filter filter)
{
    double const scale = extent / new_size;
    // When enlarging, the filter stays one old pixel wide; a narrower one could fall between two
    // pixels and find no weight.
    double const spread = std::max(scale, 1.0);
    double const radius = filter == Filter::Area ? (spread + 1) / 2 : filter == Filter::Linear ? spread : 2 * spread;

    Taps taps;
    taps.count = std::min(old_size, static_cast<int32_t>(std::ceil(radius * 2)) + 1);
    taps.first.resize(new_size);
    taps.weights.resize(size_t(new_size) * taps.count);
    std::vector<double> exact(taps.count);
    for (int32_t i = 0; i < new_size; i++) {
        // Whole numbers stand for the middles of old pixels. Halving 4 pixels to 2, the first new
        // one has its center at 0.5 * 2 - 0.5 = 0.5, between old pixels 0 and 1.
        double const center = begin + (i + 0.5) * scale - 0.5;
        auto const leftmost = static_cast<int32_t>(std::floor(center - radius)) + 1;
        // Shifts the taps so that they lie within the picture. The upper limit is not negative
        // because the count is at most old_size.
        int32_t const first = std::clamp(leftmost, 0, old_size - taps.count);
        taps.first[i] = first;

        // What lies beyond the picture's edge counts as the edge.
        std::ranges::fill(exact, 0);
        double sum = 0;
        for (int32_t at = leftmost; at < center + radius; at++) {
            double const weight = Weight(filter, at - center, spread);
            // A place outside is first moved to the nearest edge pixel, then to a tap. Several
            // places may meet in one tap, so weights are added, not set.
            exact[std::clamp(std::clamp(at, 0, old_size - 1) - first, 0, taps.count - 1)] += weight;
            sum += weight;
        }
        // What rounding leaves over goes to the largest weight. Three equal weights round to 5461
        // each, 16383 together, and one of them gets the missing 1. With an exact total, an alpha
        // of 255 stays 255.
        int32_t left = 1 << kWeightBits;
        int16_t* const weights = &taps.weights[size_t(i) * taps.count];
        for (int32_t tap = 0; tap < taps.count; tap++) {
            weights[tap] = static_cast<int16_t>(std::lround(exact[tap] / sum * (1 << kWeightBits)));
            left -= weights[tap];
        }
        // Rounding must not darken the picture.
        *std::max_element(weights, weights + taps.count) += static_cast<int16_t>(left);
    }
    return taps;
}

VECTORIZED void AddRow(const uint8_t* row, int16_t weight, int32_t count, int32_t* sums)
{
    for (int32_t i = 0; i < count; i++)
        sums[i] += int16_t(row[i]) * weight;
}

// Drops 8 of the 14 weight bits and keeps 6 as extra precision. The sums already contain the half
// that makes the shift round.
VECTORIZED void FinishRow(const int32_t* sums, int32_t count, int32_t* row)
{
    for (int32_t i = 0; i < count; i++)
        row[i] = std::min(std::max(sums[i] >> (kWeightBits - kExtraBits), 0), 255 << kExtraBits);
}

// The four channels of a pixel, computed at once.
using Channels = int32_t __attribute__((vector_size(16)));

VECTORIZED void ShrinkRow(const int32_t* row, const Taps& taps, int32_t left, int32_t width, uint8_t* result)
{
    for (int32_t x = 0; x < width; x++, result += 4) {
        const int16_t* const weights = taps.WeightsOf(x);
        // The intermediate row begins at old column `left`, not at column 0.
        const int32_t* covered = row + (taps.first[x] - left) * 4;
        // Half of the final divisor, so that the shift by 20 bits rounds to nearest.
        Channels sum = Channels{} + (1 << (kWeightBits + kExtraBits - 1));
        for (int32_t tap = 0; tap < taps.count; tap++, covered += 4) {
            Channels pixel;
            // A copy asks for no alignment, unlike a dereferenced vector pointer.
            std::memcpy(&pixel, covered, sizeof pixel);
            sum += int32_t(weights[tap]) * pixel;
        }
        for (int channel = 0; channel < 4; channel++)
            result[channel] = static_cast<uint8_t>(std::clamp(sum[channel] >> (kWeightBits + kExtraBits), 0, 255));
    }
}

}

void ResamplePremultiplied(const PixelView& source, const PixelWindow& window, const PixelTarget& target, Filter filter)
{
    Taps const across = MakeTaps(window.left, window.width, source.width, target.width, filter);
    Taps const down = MakeTaps(window.top, window.height, source.height, target.height, filter);
    // Just the span of old columns that the taps reach is computed, which saves work when the
    // window is a small part of the picture.
    int32_t const left = std::ranges::min(across.first);
    int32_t const right = std::ranges::max(across.first) + across.count;
    int32_t const bytes = (right - left) * 4;

    // First from top to bottom, one new row at a time, then from left to right.
    std::vector<int32_t> sums(bytes);
    std::vector<int32_t> row(bytes);
    for (int32_t y = 0; y < target.height; y++) {
        const int16_t* const weights = down.WeightsOf(y);
        std::ranges::fill(sums, 1 << (kWeightBits - kExtraBits - 1));
        for (int32_t tap = 0; tap < down.count; tap++) {
            // Zero weights are common at the edges and in the spare tap; skipping them saves a
            // whole row of work.
            if (weights[tap] != 0)
                AddRow(source.Row(down.first[y] + tap) + left * ptrdiff_t(4), weights[tap], bytes, sums.data());
        }
        FinishRow(sums.data(), bytes, row.data());
        ShrinkRow(row.data(), across, left, target.width, target.Row(y));
    }
}

void Resample(const PixelView& source, const PixelWindow& window, const PixelTarget& target, Filter filter)
{
    if (IsOpaque(source)) {
        ResamplePremultiplied(source, window, target, filter);
        return;
    }
    // The source may not be changed, so premultiplying needs a copy. Its rows are packed from top
    // to bottom whatever the source's stride.
    std::vector<uint8_t> bytes(size_t(source.width) * source.height * 4);
    PixelTarget const multiplied{bytes.data(), source.width * ptrdiff_t(4), source.width, source.height};
    for (int32_t y = 0; y < source.height; y++)
        std::copy_n(source.Row(y), source.width * 4, multiplied.Row(y));
    Premultiply(multiplied);
    ResamplePremultiplied(multiplied, window, target, filter);
    Unpremultiply(target);
}

}
