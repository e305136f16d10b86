#include "blur.h"

#include "mix.h"
#include "sheet.h"

#include "platform/base/vectorize.h"
#include "resample.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace graphics {
namespace {

// Weights from the middle outwards; with those of the other side they add up to 256.
std::vector<uint16_t> GaussianKernel(double radius)
{
    auto const reach = std::max(static_cast<int>(std::ceil(radius * 2.5)), 1);
    std::vector<double> exact(reach + 1);
    double sum = 0;
    for (int i = 0; i <= reach; i++) {
        exact[i] = std::exp(-0.5 * i * i / (radius * radius));
        sum += i == 0 ? exact[i] : 2 * exact[i];
    }
    std::vector<uint16_t> kernel(reach + 1);
    int left = 256;
    for (int i = reach; i > 0; i--) {
        kernel[i] = static_cast<uint16_t>(std::lround(exact[i] / sum * 256));
        left -= 2 * kernel[i];
    }
    kernel[0] = static_cast<uint16_t>(left);
    return kernel;
}

VECTORIZED void AddRows(const uint8_t* a, const uint8_t* b, uint16_t weight, int32_t count, uint16_t* sums)
{
    for (int32_t i = 0; i < count; i++)
        sums[i] = static_cast<uint16_t>(sums[i] + (a[i] + b[i]) * weight);
}

VECTORIZED void StartSums(const uint8_t* row, uint16_t weight, int32_t count, uint16_t* sums)
{
    for (int32_t i = 0; i < count; i++)
        sums[i] = static_cast<uint16_t>(row[i] * weight + 128);
}

VECTORIZED void FinishSums(const uint16_t* sums, int32_t count, uint8_t* row)
{
    for (int32_t i = 0; i < count; i++)
        row[i] = static_cast<uint8_t>(sums[i] >> 8);
}

// The weighted mean of a row and its neighbours, which `neighbour` finds by their distance.
template <class Neighbour>
void Convolve(
    const std::vector<uint16_t>& kernel, const Neighbour& neighbour, std::vector<uint16_t>& sums, uint8_t* row)
{
    auto const count = static_cast<int32_t>(sums.size());
    StartSums(neighbour(0), kernel[0], count, sums.data());
    for (int i = 1; i < static_cast<int>(kernel.size()); i++)
        AddRows(neighbour(-i), neighbour(i), kernel[i], count, sums.data());
    FinishSums(sums.data(), count, row);
}

// For radii of few pixels.
void BlurDirectly(const PixelView& picture, double radius, const PixelTarget& result)
{
    std::vector<uint16_t> const kernel = GaussianKernel(radius);
    auto const reach = static_cast<int32_t>(kernel.size()) - 1;
    int32_t const width = picture.width, height = picture.height;
    size_t const stride = size_t(width) * 4;
    std::vector<uint16_t> sums(stride);

    // First from left to right; what lies beyond the edge counts as the edge.
    std::vector<uint8_t> half(stride * height);
    std::vector<uint8_t> wide((size_t(width) + 2 * reach) * 4);
    for (int32_t y = 0; y < height; y++) {
        const uint8_t* const row = picture.Row(y);
        uint8_t* const middle = &wide[size_t(reach) * 4];
        std::copy_n(row, stride, middle);
        for (int32_t i = 1; i <= reach; i++) {
            std::copy_n(row, 4, middle - i * 4);
            std::copy_n(row + stride - 4, 4, middle + stride + (i - 1) * 4);
        }
        Convolve(kernel, [&](int distance) { return middle + distance * 4; }, sums, &half[y * stride]);
    }
    for (int32_t y = 0; y < height; y++) {
        auto const row = [&](int distance) { return &half[std::clamp(y + distance, 0, height - 1) * stride]; };
        Convolve(kernel, row, sums, result.Row(y));
    }
}

}

void Blur(const PixelView& picture, double radius, const PixelTarget& result)
{
    if (radius < 0.2) {
        if (picture.pixels != result.pixels)
            Copy(picture, result);
        return;
    }

    // A large blur leaves no fine detail, so it is done on a smaller copy, which is much quicker.
    int const level = std::max(0, static_cast<int>(std::log2(radius / 1.5)));
    if (level == 0) {
        BlurDirectly(picture, radius, result);
        return;
    }
    Texture texture;
    texture.Set(picture);
    PixelView const small = texture.Level(level);
    std::vector<uint8_t> bytes(size_t(small.width) * small.height * 4);
    PixelTarget const soft{bytes.data(), small.width * ptrdiff_t(4), small.width, small.height};

    // Shrinking and enlarging already blur a little; only the rest is left to do.
    double const factor = double(picture.width) / small.width;
    double const left = radius * radius / (factor * factor) - 0.25;
    BlurDirectly(small, std::sqrt(std::max(left, 0.1)), soft);
    ResamplePremultiplied(soft, {0, 0, double(small.width), double(small.height)}, result, Filter::Linear);
}

}
