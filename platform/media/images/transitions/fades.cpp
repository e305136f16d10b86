/*
 * Holds the transitions that change pixels in place instead of moving the pictures. The blends
 * write the whole target from both pictures at a completeness t from 0 to 1, and several start
 * with Crossfade and then rework the target in place. Mist and the grains only give each place an
 * order, and the wipe they are entered with turns that into a picture. The table at the end ties
 * each function to its id and name.
 */
#include "recipe.h"

#include "platform/graphics/blur.h"
#include "platform/graphics/mix.h"

#include "platform/graphics/resample.h"

#include <algorithm>
#include <cmath>

namespace images {
namespace {

void Crossfade(const Stage& stage, const Texture& from, const Texture& to, double t)
{
    Mix(from.Whole(), to.Whole(), static_cast<int>(std::lround(t * kWhole)), stage.Target());
}

// The old picture goes into a colour, and the new one comes out of it.
template <uint32_t color>
void FadeThrough(const Stage& stage, const Texture& from, const Texture& to, double t)
{
    PixelTarget const& target = stage.Target();
    Copy(t < 0.5 ? from.Whole() : to.Whole(), target);
    // Rises from 0 at the start to the full colour at 0.5, then falls again; at 0.25 it is half.
    // The change of pictures at 0.5 is thus hidden.
    auto const weight = static_cast<int>(std::lround((1 - std::abs(2 * t - 1)) * kWhole));
    for (int32_t y = 0; y < target.height; y++)
        TintRow(target.Row(y), target.width, color, weight);
}

void BlurAcross(const Stage& stage, const Texture& from, const Texture& to, double t)
{
    // The mixing takes place while the blur is strong: it starts at t = 0.1875 and is over at
    // 0.8125.
    Crossfade(stage, from, to, Ease(std::clamp(t * 1.6 - 0.3, 0.0, 1.0)));
    double const blurred = std::sin(t * 3.14159265);
    // The squared sine is 0 at both ends, so the pictures start and end sharp; at the middle it
    // gives 4 % of the height.
    Blur(stage.Target(), stage.Target().height * 0.04 * blurred * blurred, stage.Target());
}

// Blocks grow until the middle and shrink again.
void Mosaic(const Stage& stage, const Texture& from, const Texture& to, double t)
{
    PixelTarget const& target = stage.Target();
    Crossfade(stage, from, to, Ease(std::clamp(t * 2 - 0.5, 0.0, 1.0)));
    // With a height of 1000 the blocks are 45 pixels at t = 0.25 and 90 at the middle, and no less
    // than one pixel at the ends.
    double const block = std::max(target.height * 0.09 * (1 - std::abs(2 * t - 1)), 1.0);
    auto const columns = static_cast<int32_t>(std::ceil(target.width / block));
    auto const rows = static_cast<int32_t>(std::ceil(target.height / block));
    std::vector<uint8_t> bytes(size_t(columns) * rows * 4);
    PixelTarget const blocks{bytes.data(), columns * ptrdiff_t(4), columns, rows};
    // The middle of the picture stays the middle of a block or of a gap between two.
    double const left = (target.width - columns * block) / 2;
    double const top = (target.height - rows * block) / 2;
    ResamplePremultiplied(target, {left, top, columns * block, rows * block}, blocks, Filter::Linear);

    std::vector<int32_t> across(target.width), down(target.width);
    // Each pixel takes the block that holds its middle. Only whole multiples of 256 come out, so
    // the blocks keep hard edges.
    for (int32_t x = 0; x < target.width; x++)
        across[x] = static_cast<int32_t>((x + 0.5 - left) / block) * 256;
    for (int32_t y = 0; y < target.height; y++) {
        std::ranges::fill(down, static_cast<int32_t>((y + 0.5 - top) / block) * 256);
        SampleRow(blocks, across.data(), down.data(), target.width, target.Row(y));
    }
}

// The new picture's bright places shine through first.
void LightFirst(const Stage& stage, const Texture& from, const Texture& to, double t)
{
    constexpr double kBorder = 0.6;
    PixelTarget const& target = stage.Target();
    std::vector<uint16_t> weights(target.width);
    for (int32_t y = 0; y < target.height; y++) {
        const uint8_t* pixel = to.Whole().Row(y);
        for (int32_t x = 0; x < target.width; x++, pixel += 4) {
            // The three factors add up to 256, so white gives 0 and black 1.
            double const dark = 1 - (pixel[0] * 29 + pixel[1] * 150 + pixel[2] * 77) / (255.0 * 256);
            // The way is longer by the border, so that even white has not begun at t = 0 and even
            // black is done at t = 1.
            double const share = (t * (1 + kBorder) - dark) / kBorder;
            weights[x] = static_cast<uint16_t>(std::clamp(share, 0.0, 1.0) * kWhole + 0.5);
        }
        MixRow(from.Whole().Row(y), to.Whole().Row(y), weights.data(), target.width, target.Row(y));
    }
}

// Smooth value noise.
double Clouds(double x, double y)
{
    // Ease is flat at both ends, so neighbouring cells join without a crease.
    double const left = std::floor(x), top = std::floor(y);
    auto const column = static_cast<int32_t>(left), row = static_cast<int32_t>(top);
    double const across = Ease(x - left), down = Ease(y - top);
    double const upper = std::lerp(Noise(column, row), Noise(column + 1, row), across);
    double const lower = std::lerp(Noise(column, row + 1), Noise(column + 1, row + 1), across);
    return std::lerp(upper, lower, down);
}

double Mist(double x, double y, double shape)
{
    double sum = 0;
    double size = 1;
    // Six layers, each twice as fine and 1.8 times weaker than the one before. The sum can pass 2,
    // so it is an order and not a share.
    for (double fineness = 4; fineness < 130; fineness *= 2, size /= 1.8)
        sum += size * Clouds(x * shape * fineness + 7, y * fineness);
    return sum;
}

constexpr const char* kFades = "Fades";

const Recipe kRecipes[] = {
    {1, "Crossfade", kFades, Blend{&Crossfade}},
    {2, "Through black", kFades, Blend{&FadeThrough<0x000000>}},
    {3, "Through white", kFades, Blend{&FadeThrough<0xFFFFFF>}},
    {4, "Out of focus", kFades, Blend{&BlurAcross}},
    {5, "Mosaic", kFades, Blend{&Mosaic}},
    {6, "Light first", kFades, Blend{&LightFirst}},
    {7, "Mist", kFades, Wipe{&Mist, 0.3, true}},
    {8, "Grains", kFades,
        Wipe{[](double x, double y, double shape) {
                 // Scaling x by the shape keeps the grains square on the screen, 200 to its
                 // height.
                 return Noise(static_cast<int32_t>(x * shape * 200), static_cast<int32_t>(y * 200));
             },
            0.3}},
};

}

std::span<const Recipe> Fades()
{
    return kRecipes;
}

}
