/*
 * Changes colours pixel by pixel, without looking at neighbours and without touching alpha. Each
 * public function reads its settings once and returns an Effect that keeps them and makes a new
 * frame on every call. Effects that mix the three colours go through ThroughMatrix, those that
 * treat each colour alone go through 256-entry tables, and the automatic ones count the picture's
 * values first to build their tables. Some work the strength into their numbers; others hand a
 * full-strength picture to Mixed.
 */
#include "change_picture.h"
#include "effects.h"

#include "platform/base/vectorize.h"
#include "platform/media/frames.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <numeric>

namespace images {
namespace {

// Blue, green and red; alpha stays.
struct Color {
    // The order is that of the bytes in a pixel, so index 0 is blue in rows and columns alike.
    double channel[3];
};

// Each new channel as a sum of the old ones.
struct ColorMatrix {
    Color rows[3];
};

constexpr ColorMatrix kSame{{{{1, 0, 0}}, {{0, 1, 0}}, {{0, 0, 1}}}};
// How bright the eye sees each colour.
constexpr Color kLight{{0.072, 0.715, 0.213}};
constexpr ColorMatrix kGray{{kLight, kLight, kLight}};
// A quarter turn of the colours about the line of grays.
constexpr ColorMatrix kAround{{{{0.072, 0.715, -0.787}}, {{-0.283, 0.140, 0.143}}, {{0.928, -0.715, -0.213}}}};
// The green and red rows add up to more than 1, so white is cut off at 255 there while blue
// reaches only about 239: light places turn cream.
constexpr ColorMatrix kBrown{{{{0.131, 0.534, 0.272}}, {{0.168, 0.686, 0.349}}, {{0.189, 0.769, 0.393}}}};

// A way outside 0 to 1 is allowed and goes beyond b, or back past a; Saturation and Hue make use
// of that.
ColorMatrix Between(const ColorMatrix& a, const ColorMatrix& b, double way)
{
    ColorMatrix mixed;
    for (int row = 0; row < 3; row++) {
        for (int column = 0; column < 3; column++)
            mixed.rows[row].channel[column] = std::lerp(a.rows[row].channel[column], b.rows[row].channel[column], way);
    }
    return mixed;
}

// Factors are in 4096ths, and 2048 rounds. The gray weights become 295, 2929 and 872, which add up
// to exactly 4096, so white stays 255. Sums may fall below 0 or above 255 and are cut off. The two
// rows must not overlap.
VECTORIZED void MatrixRow(const uint8_t* __restrict from, const int32_t* factors, int32_t width, uint8_t* __restrict to)
{
    for (int32_t x = 0; x < width; x++) {
        int32_t const blue = from[x * 4], green = from[x * 4 + 1], red = from[x * 4 + 2];
        for (int channel = 0; channel < 3; channel++) {
            const int32_t* const factor = factors + channel * 3;
            int32_t const sum = (blue * factor[0] + green * factor[1] + red * factor[2] + 2048) >> 12;
            to[x * 4 + channel] = static_cast<uint8_t>(std::min(std::max(sum, 0), 255));
        }
        to[x * 4 + 3] = from[x * 4 + 3];
    }
}

Frame ThroughMatrix(const Frame& picture, const ColorMatrix& matrix)
{
    Frame const changed = media::MakeLike(*picture);
    if (!changed)
        return nullptr;
    int32_t factors[9];
    for (int i = 0; i < 9; i++)
        factors[i] = static_cast<int32_t>(std::lround(matrix.rows[i / 3].channel[i % 3] * 4096));
    PixelView const from = media::View(*picture);
    PixelTarget const to = media::Target(*changed);
    for (int32_t y = 0; y < from.height; y++)
        MatrixRow(from.Row(y), factors, from.width, to.Row(y));
    return changed;
}

// What becomes of each value of a colour.
using Table = std::array<uint8_t, 256>;

// Curves may leave the range 0 to 1, as the result is clamped: with 0.2 added, 100 becomes 151 and
// 230 becomes 255.
template <class Curve>
Table MakeTable(const Curve& curve)
{
    Table table;
    for (int i = 0; i < 256; i++)
        table[i] = static_cast<uint8_t>(std::lround(std::clamp<double>(curve(i / 255.0), 0, 1) * 255));
    return table;
}

Frame ThroughTables(const Frame& picture, const std::array<Table, 3>& tables)
{
    return ForEachPixel(picture, [&](int32_t, int32_t, const uint8_t* old, uint8_t* changed) {
        for (int channel = 0; channel < 3; channel++)
            changed[channel] = tables[channel][old[channel]];
    });
}

// Every value of a colour, from 0 to 1, gets a new one.
template <class Curve>
Frame ThroughCurve(const Frame& picture, const Curve& curve)
{
    Table const table = MakeTable(curve);
    return ThroughTables(picture, {table, table, table});
}

// How many pixels have each value: of blue, green and red.
using Histogram = std::array<int64_t, 256>;

std::array<Histogram, 3> Count(const Frame& picture)
{
    std::array<Histogram, 3> counts{};
    PixelView const view = media::View(*picture);
    for (int32_t y = 0; y < view.height; y++) {
        for (const uint8_t *pixel = view.Row(y), *end = pixel + view.width * 4; pixel < end; pixel += 4) {
            for (int channel = 0; channel < 3; channel++)
                counts[channel][pixel[channel]]++;
        }
    }
    return counts;
}

// How many pixels are how bright.
Histogram CountLight(const Frame& picture)
{
    Frame const gray = ThroughMatrix(picture, kGray);
    // All three colours are equal after kGray, so the counts of blue are the counts of light.
    // Without a gray picture every count is 0.
    return gray ? Count(gray)[0] : Histogram{};
}

// From black to white, but for the few darkest and lightest pixels.
Table Stretched(const Histogram& counts)
{
    constexpr int64_t kFew = 200; // one in so many
    // A picture of 640 x 480 has 307200 pixels, so up to 1536 may be lost at each end.
    int64_t const few = std::accumulate(counts.begin(), counts.end(), int64_t(0)) / kFew;
    auto const edge = [few](auto begin, auto end) {
        int64_t passed = 0;
        return std::find_if(begin, end, [&](int64_t count) { return (passed += count) > few; }) - begin;
    };
    // Each edge is the first value at which more than that many pixels have been passed. With all
    // counts 0 neither search finds one, the edges cross, and the table changes nothing.
    double const darkest = edge(counts.begin(), counts.end()) / 255.0;
    double const lightest = 1 - edge(counts.rbegin(), counts.rend()) / 255.0;
    // A picture of one colour has nothing to stretch.
    if (lightest <= darkest)
        return MakeTable([](double value) { return value; });
    // With edges at 51 and 204, a value of 102 becomes 85.
    return MakeTable([=](double value) { return (value - darkest) / (lightest - darkest); });
}

// At strength 0 the picture keeps its colours and at 1 the matrix applies in full. The matrix is
// copied into the effect, which outlives this call.
Effect Toward(const ColorMatrix& matrix)
{
    return [matrix](const Frame& picture, const Strength& strength) {
        return ThroughMatrix(picture, Between(kSame, matrix, strength.Now()));
    };
}

}

Effect Brightness(const Settings& settings)
{
    return [share = settings.Share(-1)](const Frame& picture, const Strength& strength) {
        return ThroughCurve(picture, [more = share * strength.Now()](double value) { return value + more; });
    };
}

Effect Contrast(const Settings& settings)
{
    return [share = settings.Share(-1)](const Frame& picture, const Strength& strength) {
        // Steeper through the middle gray, up to black and white; or flatter, down to gray alone.
        double const change = share * strength.Now();
        // A change of 0.5 gives slope 2, and -1 gives slope 0. The limit of 0.004 prevents a
        // division by zero at full contrast and holds the slope to 250.
        double const slope = change < 0 ? 1 + change : 1 / std::max(1 - change, 0.004);
        return ThroughCurve(picture, [slope](double value) { return 0.5 + (value - 0.5) * slope; });
    };
}

Effect Gamma(const Settings& settings)
{
    return
        [gamma = std::clamp(settings.Number("value", 1), 0.1, 10.0)](const Frame& picture, const Strength& strength) {
            // Strength works in the exponent, so 0 gives power 1 and no change. Gamma 2 at full
            // strength gives power 0.5, which lifts 0.25 to 0.5.
            double const power = std::pow(gamma, -strength.Now());
            return ThroughCurve(picture, [power](double value) { return std::pow(value, power); });
        };
}

Effect Invert(const Settings&)
{
    return [](const Frame& picture, const Strength& strength) {
        // Halfway, every value meets at 0.5 and the picture is plain gray.
        return ThroughCurve(picture, [way = strength.Now()](double value) { return std::lerp(value, 1 - value, way); });
    };
}

Effect Saturation(const Settings& settings)
{
    // A share of -1 leaves only gray, 0 changes nothing, and more than 0 pushes colours further
    // away from gray.
    return Toward(Between(kGray, kSame, 1 + settings.Share(-1)));
}

Effect Hue(const Settings& settings)
{
    return [degrees = settings.Number("value")](const Frame& picture, const Strength& strength) {
        double const angle = degrees * strength.Now() * std::numbers::pi / 180;
        double const cosine = std::cos(angle), sine = std::sin(angle);
        // The cosine keeps part of the colour and the sine adds its quarter turn. Each row of
        // kAround adds up to 0, so grays stay as they are at any angle. Strength scales the angle,
        // so the colours travel round instead of fading over.
        ColorMatrix matrix = Between(kGray, kSame, cosine);
        for (int row = 0; row < 3; row++) {
            for (int column = 0; column < 3; column++)
                matrix.rows[row].channel[column] += sine * kAround.rows[row].channel[column];
        }
        return ThroughMatrix(picture, matrix);
    };
}

Effect Grayscale(const Settings&)
{
    return Toward(kGray);
}

Effect Sepia(const Settings&)
{
    return Toward(kBrown);
}

Effect GentleBrightness(const Settings& settings)
{
    return [share = settings.Share(-1, 0.5)](const Frame& picture, const Strength& strength) {
        double const more = share * strength.Now();
        // The added part vanishes at black and white and is largest in the middle: with more at
        // 0.5, a value of 0.5 becomes 0.625.
        return ThroughCurve(picture, [more](double value) { return value + more * value * (1 - value); });
    };
}

Effect Temperature(const Settings& settings)
{
    // A share of 0.5 gives 0.15: blue is multiplied by 0.85 and red by 1.15.
    double const warm = 0.3 * settings.Share(-1, 0.5);
    return Toward({{{{1 - warm, 0, 0}}, {{0, 1, 0}}, {{0, 0, 1 + warm}}}});
}

Effect Colorize(const Settings& settings)
{
    // The highest of the three bytes is blue and the lowest red, here 60, 120 and 180. A gray of
    // 191 turns into just that.
    constexpr int32_t kBrownish = 0x3C78B4;
    int32_t const color = settings.Int("color", kBrownish);
    ColorMatrix matrix = kGray;
    for (int row = 0; row < 3; row++) {
        // Light gray becomes the colour itself.
        double const share = (color >> (16 - 8 * row) & 255) / 191.0;
        for (double& factor : matrix.rows[row].channel)
            factor *= share;
    }
    return Toward(matrix);
}

Effect GrayOut(const Settings& settings)
{
    return Mixed([share = settings.Share(0, 0.5)](const Frame& picture) {
        // The colour is gone by share 0.5, while the pull toward 0.75 goes on to share 1. At 0.5
        // black has risen to 0.375 and white has sunk to 0.875.
        Frame const gray = ThroughMatrix(picture, Between(kSame, kGray, std::min(2 * share, 1.0)));
        return gray ? ThroughCurve(gray, [=](double value) { return std::lerp(value, 0.75, share); }) : nullptr;
    });
}

Effect Posterize(const Settings& settings)
{
    // At least two steps are needed, or the division by steps - 1 would be by zero. With 4 steps
    // 0.6 falls into step 2 and becomes 2/3; the minimum keeps white in the last step.
    return Mixed([steps = std::clamp(settings.Int("value", 4), 2, 255)](const Frame& picture) {
        return ThroughCurve(
            picture, [steps](double value) { return std::min(std::floor(value * steps), steps - 1.0) / (steps - 1); });
    });
}

Effect Threshold(const Settings& settings)
{
    return Mixed([limit = settings.Share(0, 0.5)](const Frame& picture) {
        Frame const gray = ThroughMatrix(picture, kGray);
        // A value equal to the limit turns white, so a limit of 0 makes the whole picture white.
        return gray ? ThroughCurve(gray, [limit](double value) { return value >= limit ? 1 : 0; }) : nullptr;
    });
}

Effect Equalize(const Settings&)
{
    return Mixed([](const Frame& picture) {
        // Each value moves to the share of pixels darker than it. Half black and half white gives
        // 64 and 191; a single colour gives 128.
        Histogram const counts = CountLight(picture);
        double const all = double(picture->Width()) * picture->Height();
        int64_t below = 0;
        Table table;
        for (int i = 0; i < 256; i++) {
            // The middle of what has this value, so that a picture of one colour becomes gray, not white.
            table[i] = static_cast<uint8_t>(std::lround((below + counts[i] / 2.0) / all * 255));
            below += counts[i];
        }
        return ThroughTables(picture, {table, table, table});
    });
}

Effect Autocontrast(const Settings&)
{
    return Mixed([](const Frame& picture) {
        // One table for all three colours, made from the light alone.
        Table const table = Stretched(CountLight(picture));
        return ThroughTables(picture, {table, table, table});
    });
}

Effect Autolevels(const Settings&)
{
    return Mixed([](const Frame& picture) {
        auto const counts = Count(picture);
        // Each colour is stretched between its own edges, so the balance between colours can
        // shift, unlike in Autocontrast.
        return ThroughTables(picture, {Stretched(counts[0]), Stretched(counts[1]), Stretched(counts[2])});
    });
}

}
