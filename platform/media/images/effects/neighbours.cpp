#include "change_picture.h"
#include "effects.h"

#include "platform/graphics/resample.h"
#include "platform/media/frames.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <random>
#include <vector>

namespace images {
namespace {

// The colours of a picture with their alpha; places beyond the edge count as the edge.
struct Source {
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
    return Mixed([=](const Frame& picture) {
        Brightness2D const source(picture);
        return FromGray(picture, [&](int32_t x, int32_t y) {
            return static_cast<int>(std::hypot(Apply(across, source, x, y), Apply(down, source, x, y)) * 3 / whole);
        });
    });
}

constexpr Kernel kSobelAcross{-1, 0, 1, -2, 0, 2, -1, 0, 1};
constexpr Kernel kSobelDown{-1, -2, -1, 0, 0, 0, 1, 2, 1};

// Keeps the crest of each edge, and of the weak ones only what leads on from a strong one.
std::vector<uint8_t> ThinEdges(const Brightness2D& source)
{
    constexpr int kWeak = 100, kStrong = 250;
    int32_t const width = source.width, height = source.height;
    std::vector<int> steepness(size_t(width) * height);
    std::vector<int> neighbour(steepness.size()); // how far the next pixel across the edge is
    auto const inside = [&](int32_t x, int32_t y) { return x > 0 && y > 0 && x < width - 1 && y < height - 1; };
    for (int32_t y = 0; y < height; y++) {
        for (int32_t x = 0; x < width; x++) {
            int const across = Apply(kSobelAcross, source, x, y), down = Apply(kSobelDown, source, x, y);
            size_t const at = size_t(y) * width + x;
            steepness[at] = static_cast<int>(std::hypot(across, down));
            auto const eighth = static_cast<int>(std::lround(std::atan2(down, across) / (std::numbers::pi / 4))) & 3;
            neighbour[at] = std::array{1, width + 1, width, width - 1}[eighth];
        }
    }
    std::vector<uint8_t> edges(steepness.size());
    std::vector<size_t> open;
    auto const is_crest = [&](size_t at) {
        return steepness[at] > kWeak && steepness[at] >= steepness[at - neighbour[at]] &&
            steepness[at] > steepness[at + neighbour[at]];
    };
    auto const take = [&](int32_t x, int32_t y, int least) {
        size_t const at = size_t(y) * width + x;
        if (inside(x, y) && !edges[at] && steepness[at] > least && is_crest(at)) {
            edges[at] = 255;
            open.push_back(at);
        }
    };
    for (int32_t y = 0; y < height; y++) {
        for (int32_t x = 0; x < width; x++)
            take(x, y, kStrong);
    }
    while (!open.empty()) {
        auto const x = static_cast<int32_t>(open.back() % width), y = static_cast<int32_t>(open.back() / width);
        open.pop_back();
        for (int i = 0; i < 9; i++)
            take(x + i % 3 - 1, y + i / 3 - 1, kWeak);
    }
    return edges;
}

// A pixel and what lies around it, taken together again and again until it reaches as far as wanted.
template <class Choose>
Effect FromNeighbours(const Settings& settings, const Choose& choose)
{
    return Mixed([share = settings.Share(0, 0.5), choose](const Frame& picture) {
        constexpr double kFarthest = 0.01; // of the height
        auto const rounds = std::max(1L, std::lround(share * kFarthest * picture->Height()));
        Frame changed = picture;
        for (long i = 0; i < rounds && changed; i++) {
            changed = ForEachColor(changed, [&](const Source& source, int32_t x, int32_t y, int channel) {
                std::array<uint8_t, 9> around;
                for (int place = 0; place < 9; place++)
                    around[place] = source.At(x + place % 3 - 1, y + place / 3 - 1)[channel];
                return choose(around);
            });
        }
        return changed;
    });
}

}

Effect Prewitt(const Settings&)
{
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
    return Edges({0, 0, 0, 0, 1, 0, 0, 0, -1}, {0, 0, 0, 0, 0, 1, 0, -1, 0}, 1);
}

Effect Laplace(const Settings&)
{
    return Edges({0, 1, 0, 1, -4, 1, 0, 1, 0}, {}, 1);
}

Effect Canny(const Settings&)
{
    return Mixed([](const Frame& picture) {
        auto const edges = ThinEdges(Brightness2D(picture));
        return FromGray(picture, [&](int32_t x, int32_t y) { return edges[size_t(y) * picture->Width() + x]; });
    });
}

Effect Emboss(const Settings&)
{
    return Mixed([](const Frame& picture) {
        Brightness2D const source(picture);
        return FromGray(
            picture, [&](int32_t x, int32_t y) { return 128 + source.At(x + 1, y + 1) - source.At(x - 1, y - 1); });
    });
}

Effect Minimum(const Settings& settings)
{
    return FromNeighbours(settings, [](auto& around) { return *std::ranges::min_element(around); });
}

Effect Maximum(const Settings& settings)
{
    return FromNeighbours(settings, [](auto& around) { return *std::ranges::max_element(around); });
}

Effect Median(const Settings& settings)
{
    return FromNeighbours(settings, [](auto& around) {
        std::ranges::nth_element(around, around.begin() + 4);
        return around[4];
    });
}

Effect Mosaic(const Settings& settings)
{
    return Mixed([share = settings.Share(0, 0.5)](const Frame& picture) -> Frame {
        double const block = std::max(1.0, share * 0.1 * picture->Height());
        auto const columns = static_cast<int32_t>(std::ceil(picture->Width() / block));
        auto const rows = static_cast<int32_t>(std::ceil(picture->Height() / block));
        std::vector<uint8_t> bytes(size_t(columns) * rows * 4);
        PixelTarget const blocks{bytes.data(), columns * ptrdiff_t(4), columns, rows};
        PixelView const whole = media::View(*picture);
        Resample(whole, {0, 0, double(whole.width), double(whole.height)}, blocks, Filter::Area);
        return ForEachColor(picture, [&](const Source&, int32_t x, int32_t y, int channel) {
            return blocks.Row(int64_t(y) * rows / whole.height)[int64_t(x) * columns / whole.width * 4 + channel];
        });
    });
}

Effect Noise(const Settings& settings)
{
    return Mixed([range = std::lround(settings.Share(0, 0.5) * 128)](const Frame& picture) {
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
        int32_t from_x = 0, from_y = 0;
        return ForEachColor(picture, [&](const Source& source, int32_t x, int32_t y, int channel) {
            if (channel == 0) {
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
        std::vector<std::pair<int32_t, int32_t>> way;
        for (int i = -steps; i <= steps; i++)
            way.emplace_back(std::lround(i * std::cos(angle) / 2), std::lround(i * std::sin(angle) / 2));
        return ForEachColor(picture, [&](const Source& source, int32_t x, int32_t y, int channel) {
            int sum = 0;
            for (auto [dx, dy] : way)
                sum += source.At(x + dx, y + dy)[channel];
            return sum / static_cast<int>(way.size());
        });
    });
}

// Every other row gives way to the mean of its neighbours.
Effect Deinterlace(const Settings&)
{
    return Mixed([](const Frame& picture) {
        return ForEachColor(picture, [](const Source& source, int32_t x, int32_t y, int channel) {
            return y % 2 == 0 ? source.At(x, y)[channel]
                              : (source.At(x, y - 1)[channel] + source.At(x, y + 1)[channel]) / 2;
        });
    });
}

}
