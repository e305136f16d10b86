/*
 * Makes each new pixel from pixels of the old picture near it: edges, smallest, largest and middle
 * values, blocks, grain, scattering and blur. The edge effects turn the picture into brightness
 * first and apply small kernels to it; the others work on the colour bytes. What is read is kept
 * apart from the row being written, so a result never feeds into its own neighbours. Single
 * lookups clamp their place to the picture, while loops over whole rows read from a bordered copy,
 * which spares them that test.
 */
#include "change_picture.h"
#include "effects.h"

#include "platform/base/vectorize.h"
#include "platform/graphics/resample.h"
#include "platform/media/frames.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <numbers>
#include <random>
#include <vector>

namespace images {
namespace {

// The colours of a picture with their alpha; places beyond the edge count as the edge.
struct Source {
    // Keeps only the view, so the frame has to outlive this object.
    explicit Source(const Frame& frame) : view(media::View(*frame)) { }
    const uint8_t* At(int32_t x, int32_t y) const
    {
        return view.Row(std::clamp(y, 0, view.height - 1)) + std::clamp(x, 0, view.width - 1) * 4;
    }
    PixelView view;
};

// Each new pixel comes from the old picture: color(source, x, y, channel). Alpha stays.
template <class Color>
Frame ForEachColor(const Frame& picture, const Color& color)
{
    Source const source(picture);
    return ForEachPixel(picture, [&](int32_t x, int32_t y, const uint8_t*, uint8_t* changed) {
        // The channels of a pixel are asked for in order, from 0 to 2. Noise and Diffuse rely on
        // this: they draw their random numbers at channel 0 and use them again for the other two.
        for (int channel = 0; channel < 3; channel++)
            changed[channel] = ToColor<int>(color(source, x, y, channel));
    });
}

// How bright each pixel is.
struct Brightness2D {
    explicit Brightness2D(const Frame& frame)
        : width(frame->Width())
        , height(frame->Height())
        , values(size_t(width) * height)
    {
        PixelView const view = media::View(*frame);
        for (int32_t y = 0; y < height; y++) {
            const uint8_t* pixel = view.Row(y);
            for (int32_t x = 0; x < width; x++, pixel += 4)
                values[size_t(y) * width + x] = static_cast<int16_t>(LightOf(pixel));
        }
    }
    int At(int32_t x, int32_t y) const
    {
        return values[size_t(std::clamp(y, 0, height - 1)) * width + std::clamp(x, 0, width - 1)];
    }

    // Width and height must stay declared before `values`, since members are initialised in this
    // order and its size is computed from them.
    int32_t width;
    int32_t height;
    std::vector<int16_t> values;
};

// The weights of a pixel and its eight neighbours, row by row.
using Kernel = std::array<int, 9>;

int Apply(const Kernel& kernel, const Brightness2D& source, int32_t x, int32_t y)
{
    int sum = 0;
    for (int i = 0; i < 9; i++) {
        // Place 5 of the kernel, for example, is the neighbour at +1, 0. Zero weights are skipped
        // to save the clamped lookup.
        if (kernel[i] != 0)
            sum += kernel[i] * source.At(x + i % 3 - 1, y + i / 3 - 1);
    }
    return sum;
}

Frame FromGray(const Frame& picture, const std::function<int(int32_t, int32_t)>& gray)
{
    return ForEachPixel(picture,
        [&](int32_t x, int32_t y, const uint8_t*, uint8_t* changed) { std::fill_n(changed, 3, ToColor(gray(x, y))); });
}

// How steep the brightness is across and down; `whole` is what the step from black to white gives. Photos have few such
// steps, so a third of it is white already.
Effect Edges(const Kernel& across, const Kernel& down, double whole)
{
    // Copies the kernels and `whole`, because the effect is used after this function has returned.
    return Mixed([=](const Frame& picture) {
        Brightness2D const source(picture);
        return FromGray(picture, [&](int32_t x, int32_t y) {
            // With Sobel a straight step of 85 levels gives 4 * 85 = 340, and 340 * 3 / 4 = 255,
            // which is white.
            return static_cast<int>(std::hypot(Apply(across, source, x, y), Apply(down, source, x, y)) * 3 / whole);
        });
    });
}

constexpr Kernel kSobelAcross{-1, 0, 1, -2, 0, 2, -1, 0, 1};
constexpr Kernel kSobelDown{-1, -2, -1, 0, 0, 0, 1, 2, 1};

// Keeps the crest of each edge, and of the weak ones only what leads on from a strong one.
std::vector<uint8_t> ThinEdges(const Brightness2D& source)
{
    // In units of the Sobel sums, where a straight step counts four times: 63 levels give 252 and
    // pass as strong, 26 levels give 104 and pass as weak.
    constexpr int kWeak = 100, kStrong = 250;
    int32_t const width = source.width, height = source.height;
    std::vector<int> steepness(size_t(width) * height);
    std::vector<int> neighbour(steepness.size()); // how far the next pixel across the edge is
    // Leaves out the outermost pixels, whose neighbours' indices could fall outside the vectors or
    // into another row.
    auto const inside = [&](int32_t x, int32_t y) { return x > 0 && y > 0 && x < width - 1 && y < height - 1; };
    for (int32_t y = 0; y < height; y++) {
        for (int32_t x = 0; x < width; x++) {
            int const across = Apply(kSobelAcross, source, x, y), down = Apply(kSobelDown, source, x, y);
            size_t const at = size_t(y) * width + x;
            steepness[at] = static_cast<int>(std::hypot(across, down));
            // Rounds the direction to eighths of a turn; the mask makes opposite directions equal,
            // as the crest test looks both ways anyway. 45 degrees is 1 and -135 degrees is -3,
            // and both end as 1, the neighbour below to the right.
            auto const eighth = static_cast<int>(std::lround(std::atan2(down, across) / (std::numbers::pi / 4))) & 3;
            neighbour[at] = std::array{1, width + 1, width, width - 1}[eighth];
        }
    }
    std::vector<uint8_t> edges(steepness.size());
    std::vector<size_t> open;
    // Equal steepness is allowed on one side only. A sharp step is equally steep on both its
    // sides, and this keeps exactly one of the two pixels instead of both or none.
    auto const is_crest = [&](size_t at) {
        return steepness[at] > kWeak && steepness[at] >= steepness[at - neighbour[at]] &&
            steepness[at] > steepness[at + neighbour[at]];
    };
    auto const take = [&](int32_t x, int32_t y, int least) {
        size_t const at = size_t(y) * width + x;
        // The order matters: `inside` has to come first, because the crest test reads neighbours
        // without checking. A pixel that is already marked is refused, so none enters `open` twice
        // and the search comes to an end.
        if (inside(x, y) && !edges[at] && steepness[at] > least && is_crest(at)) {
            edges[at] = 255;
            open.push_back(at);
        }
    };
    // Strong crests are the starting points; weak ones are only reached from them below.
    for (int32_t y = 0; y < height; y++) {
        for (int32_t x = 0; x < width; x++)
            take(x, y, kStrong);
    }
    // Spreads to the eight neighbours of everything found, with the lower threshold. The order in
    // which `open` is emptied doesn't change the result.
    while (!open.empty()) {
        auto const x = static_cast<int32_t>(open.back() % width), y = static_cast<int32_t>(open.back() / width);
        open.pop_back();
        for (int i = 0; i < 9; i++)
            take(x + i % 3 - 1, y + i / 3 - 1, kWeak);
    }
    return edges;
}

// A copy of a picture with its edge repeated around it, so that loops over its rows need not ask where it ends.
class Bordered {
public:
    Bordered(const Frame& picture, int32_t border)
        : border_(border)
        , stride_((picture->Width() + 2 * size_t(border)) * 4)
        , bytes_(stride_ * (picture->Height() + 2 * size_t(border)))
    {
        PixelView const view = media::View(*picture);
        for (int32_t y = -border; y < view.height + border; y++) {
            const uint8_t* const from = view.Row(std::clamp(y, 0, view.height - 1));
            // A negative y wraps around when converted, and adding the border brings it back: -1
            // with a border of 1 is row 0 of the copy.
            uint8_t* const to = &bytes_[(y + size_t(border)) * stride_];
            std::memcpy(to + size_t(border) * 4, from, size_t(view.width) * 4);
            for (int32_t x = 0; x < border; x++) {
                std::memcpy(to + size_t(x) * 4, from, 4);
                // Fills from the right end of the row inwards with the last pixel, as the line
                // before fills from the left with the first.
                std::memcpy(to + stride_ - (x + size_t(1)) * 4, from + (view.width - size_t(1)) * 4, 4);
            }
        }
    }
    // Begins at the picture's own first pixel; there is as much border before it as above.
    const uint8_t* Row(int32_t y) const { return &bytes_[(y + size_t(border_)) * stride_ + size_t(border_) * 4]; }

private:
    // Rows from -border to height + border - 1 may be asked for, and as many pixels may be read to
    // the left and right of a row.
    int32_t border_;
    // In bytes, with both borders: 48 for a picture 10 pixels wide with a border of 1. It has to
    // stay declared before `bytes_`, whose size depends on it.
    size_t stride_;
    std::vector<uint8_t> bytes_;
};

uint8_t Least(uint8_t a, uint8_t b, uint8_t c)
{
    return std::min(std::min(a, b), c);
}

uint8_t Most(uint8_t a, uint8_t b, uint8_t c)
{
    return std::max(std::max(a, b), c);
}

uint8_t Middle(uint8_t a, uint8_t b, uint8_t c)
{
    // For 5, 9 and 7 this is max(5, min(9, 7)) = 7. Without branches the loops that call it can be
    // vectorized.
    return std::max(std::min(a, b), std::min(std::max(a, b), c));
}

// Each byte becomes the least, the most or the middle one of itself and the eight around it.
using ChooseRow = void(
    const uint8_t* above, const uint8_t* row, const uint8_t* below, int32_t count, uint8_t* __restrict chosen);

// Four bytes on is the same channel of the next pixel. The loop therefore reads one pixel before
// and one after the row, which the border must supply, and `chosen` must not overlap the rows that
// are read.
VECTORIZED void ChooseLeast(
    const uint8_t* above, const uint8_t* row, const uint8_t* below, int32_t count, uint8_t* __restrict chosen)
{
    auto const least = [&](int32_t i) { return Least(above[i], row[i], below[i]); };
    for (int32_t i = 0; i < count; i++)
        chosen[i] = Least(least(i - 4), least(i), least(i + 4));
}

VECTORIZED void ChooseMost(
    const uint8_t* above, const uint8_t* row, const uint8_t* below, int32_t count, uint8_t* __restrict chosen)
{
    auto const most = [&](int32_t i) { return Most(above[i], row[i], below[i]); };
    for (int32_t i = 0; i < count; i++)
        chosen[i] = Most(most(i - 4), most(i), most(i + 4));
}

// With each column of three in order, only the largest of the least, the middle of the middle ones and the least of the
// largest can be the middle of all nine.
VECTORIZED void ChooseMiddle(
    const uint8_t* above, const uint8_t* row, const uint8_t* below, int32_t count, uint8_t* __restrict chosen)
{
    auto const least = [&](int32_t i) { return Least(above[i], row[i], below[i]); };
    auto const middle = [&](int32_t i) { return Middle(above[i], row[i], below[i]); };
    auto const most = [&](int32_t i) { return Most(above[i], row[i], below[i]); };
    for (int32_t i = 0; i < count; i++) {
        // For the columns 1 5 9, 2 3 4 and 6 7 8 the three candidates are 6, 5 and 4, and their
        // middle, 5, is the middle of all nine.
        chosen[i] = Middle(Most(least(i - 4), least(i), least(i + 4)), Middle(middle(i - 4), middle(i), middle(i + 4)),
            Least(most(i - 4), most(i), most(i + 4)));
    }
}

// Chooses again and again until the effect reaches as far as wanted.
Effect FromNeighbours(const Settings& settings, ChooseRow* choose)
{
    return Mixed([share = settings.Share(0, 0.5), choose](const Frame& picture) {
        constexpr double kFarthest = 0.01; // of the height
        // A round reaches one pixel farther, so a share of 0.5 at a height of 1080 takes 5 rounds.
        // Small pictures still get one.
        auto const rounds = std::max(1L, std::lround(share * kFarthest * picture->Height()));
        Frame changed = picture;
        // Ends early when a round yields no frame, and then returns null.
        for (long i = 0; i < rounds && changed; i++) {
            // A fresh copy for each round, as the next one has to read what the last one wrote,
            // borders included.
            Bordered const source(changed, 1);
            changed = ForEachRow(changed, [&](int32_t y, uint8_t* row) {
                // Alpha is chosen like the colours. Where no colour was above its alpha, none is
                // afterwards, because all four bytes go through the same choice.
                choose(source.Row(y - 1), source.Row(y), source.Row(y + 1), picture->Width() * 4, row);
            });
        }
        return changed;
    });
}

VECTORIZED void AddRow(const uint8_t* __restrict row, int32_t count, int32_t* __restrict sums)
{
    for (int32_t i = 0; i < count; i++)
        sums[i] += row[i];
}

VECTORIZED void DivideRow(const int32_t* __restrict sums, float divisor, int32_t count, uint8_t* __restrict row)
{
    for (int32_t i = 0; i < count; i++)
        row[i] = static_cast<uint8_t>(static_cast<float>(sums[i]) / divisor);
}

}

Effect Prewitt(const Settings&)
{
    // The last number is the sum of the weights on one side, here 1 + 1 + 1; Scharr has 3 + 10 + 3
    // and Sobel 1 + 2 + 1.
    return Edges({-1, 0, 1, -1, 0, 1, -1, 0, 1}, {-1, -1, -1, 0, 0, 0, 1, 1, 1}, 3);
}

Effect Scharr(const Settings&)
{
    return Edges({-3, 0, 3, -10, 0, 10, -3, 0, 3}, {-3, -10, -3, 0, 0, 0, 3, 10, 3}, 16);
}

Effect Sobel(const Settings&)
{
    return Edges(kSobelAcross, kSobelDown, 4);
}

Effect Roberts(const Settings&)
{
    // Two differences along the diagonals of the square of four pixels that begins at this one.
    return Edges({0, 0, 0, 0, 1, 0, 0, 0, -1}, {0, 0, 0, 0, 0, 1, 0, -1, 0}, 1);
}

Effect Laplace(const Settings&)
{
    // The empty second kernel is all zeros, so the root leaves the absolute value of the first
    // sum.
    return Edges({0, 1, 0, 1, -4, 1, 0, 1, 0}, {}, 1);
}

Effect Canny(const Settings&)
{
    return Mixed([](const Frame& picture) {
        // Worked out for the whole picture beforehand, since a pixel may owe its place to a strong
        // edge far away.
        auto const edges = ThinEdges(Brightness2D(picture));
        return FromGray(picture, [&](int32_t x, int32_t y) { return edges[size_t(y) * picture->Width() + x]; });
    });
}

Effect Emboss(const Settings&)
{
    return Mixed([](const Frame& picture) {
        Brightness2D const source(picture);
        // Even areas become 128. From 100 at the upper left to 130 at the lower right gives 158;
        // the full range is -127 to 383, which ToColor receives.
        return FromGray(
            picture, [&](int32_t x, int32_t y) { return 128 + source.At(x + 1, y + 1) - source.At(x - 1, y - 1); });
    });
}

Effect Minimum(const Settings& settings)
{
    return FromNeighbours(settings, ChooseLeast);
}

Effect Maximum(const Settings& settings)
{
    return FromNeighbours(settings, ChooseMost);
}

Effect Median(const Settings& settings)
{
    return FromNeighbours(settings, ChooseMiddle);
}

Effect Mosaic(const Settings& settings)
{
    return Mixed([share = settings.Share(0, 0.5)](const Frame& picture) -> Frame {
        double const block = std::max(1.0, share * 0.1 * picture->Height());
        // Rounded up, so blocks shrink a little and fit a whole number of times: 1920 / 54 gives
        // 36 columns, each about 53.3 pixels wide.
        auto const columns = static_cast<int32_t>(std::ceil(picture->Width() / block));
        auto const rows = static_cast<int32_t>(std::ceil(picture->Height() / block));
        std::vector<uint8_t> bytes(size_t(columns) * rows * 4);
        PixelTarget const blocks{bytes.data(), columns * ptrdiff_t(4), columns, rows};
        PixelView const whole = media::View(*picture);
        Resample(whole, {0, 0, double(whole.width), double(whole.height)}, blocks, Filter::Area);
        return ForEachColor(picture, [&](const Source&, int32_t x, int32_t y, int channel) {
            // Multiplies in 64 bits before dividing. As x stays below the width, the column stays
            // below `columns`: 1919 * 36 / 1920 is 35.
            return blocks.Row(int64_t(y) * rows / whole.height)[int64_t(x) * columns / whole.width * 4 + channel];
        });
    });
}

Effect Noise(const Settings& settings)
{
    // A share of 0.5 gives 64 and so grain from -64 to 64; a range of 0 leaves the remainder of 1,
    // which is always 0.
    return Mixed([range = std::lround(settings.Share(0, 0.5) * 128)](const Frame& picture) {
        // Begins with the same default seed for each picture, so the same picture gets the same
        // grain again.
        std::minstd_rand random;
        int grain = 0;
        return ForEachColor(picture, [&](const Source& source, int32_t x, int32_t y, int channel) {
            // Film grain is as dark or light in all colours.
            if (channel == 0)
                grain = static_cast<int>(random() % (2 * range + 1) - range);
            return source.At(x, y)[channel] + grain;
        });
    });
}

Effect Diffuse(const Settings& settings)
{
    return Mixed([share = settings.Share(0, 0.5)](const Frame& picture) {
        auto const far = std::max(1L, std::lround(share * 0.02 * picture->Height()));
        std::minstd_rand random;
        // Kept outside the inner function so that the three channels of a pixel come from the same
        // place.
        int32_t from_x = 0, from_y = 0;
        return ForEachColor(picture, [&](const Source& source, int32_t x, int32_t y, int channel) {
            if (channel == 0) {
                // Converted to a signed number before `far` is taken away. The place may lie
                // outside the picture, where At gives the edge.
                from_x = static_cast<int32_t>(x + long(random() % (2 * far + 1)) - far);
                from_y = static_cast<int32_t>(y + long(random() % (2 * far + 1)) - far);
            }
            return source.At(from_x, from_y)[channel];
        });
    });
}

Effect MotionBlur(const Settings& settings)
{
    double const angle = settings.Number("angle") * std::numbers::pi / 180;
    return Mixed([share = settings.Share(0, 0.5), angle](const Frame& picture) {
        int const steps = std::max(1, static_cast<int>(share * 0.08 * picture->Height()));
        int32_t const count = picture->Width() * 4;
        // Samples lie half a pixel apart, so the farthest is about steps / 2 away and a border of
        // `steps` is enough, even for one step, where a half rounds up to 1.
        Bordered const source(picture, steps);
        std::vector<int32_t> sums(count);
        return ForEachRow(picture, [&](int32_t y, uint8_t* row) {
            // The same sums serve each row and have to start from zero.
            std::ranges::fill(sums, 0);
            for (int i = -steps; i <= steps; i++) {
                auto const across = std::lround(i * std::cos(angle) / 2), down = std::lround(i * std::sin(angle) / 2);
                AddRow(source.Row(static_cast<int32_t>(y + down)) + across * 4, count, sums.data());
            }
            // Divides by the number of samples: 43 steps to either side and the middle make 87.
            DivideRow(sums.data(), static_cast<float>(2 * steps + 1), count, row);
        });
    });
}

// Every other row gives way to the mean of its neighbours.
Effect Deinterlace(const Settings&)
{
    return Mixed([](const Frame& picture) {
        return ForEachColor(picture, [](const Source& source, int32_t x, int32_t y, int channel) {
            // Below an odd last row there is nothing, so the clamped lookup takes that row itself
            // for its lower neighbour.
            return y % 2 == 0 ? source.At(x, y)[channel]
                              : (source.At(x, y - 1)[channel] + source.At(x, y + 1)[channel]) / 2;
        });
    });
}

}
