#include "recipe.h"

#include "platform/media/images/drawing/mix.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

namespace images {
namespace {

using std::numbers::pi;

struct Point {
    double x;
    double y;
};

// The pictures fade into each other under moving glass: `bend` says which place is seen at a place, both from the
// middle of the screen, which is 1 high.
template <Point (*bend)(Point, double)>
void Glass(const Stage& stage, const Texture& from, const Texture& to, double t)
{
    media::PixelTarget const& target = stage.Target();
    std::vector<uint8_t> bytes(size_t(target.width) * target.height * 4);
    media::PixelTarget const mixed{bytes.data(), target.width * ptrdiff_t(4), target.width, target.height};
    double const share = Ease(std::clamp(t * 1.6 - 0.3, 0.0, 1.0));
    Mix(from.Whole(), to.Whole(), static_cast<int>(std::lround(share * kWhole)), mixed);

    // The glass is smooth: it is enough to ask at every eighth pixel and to go straight between.
    constexpr int32_t kStep = 8;
    double const wide = stage.Shape() / target.width, high = 1.0 / target.height;
    auto const seen_at = [&](int32_t x, int32_t y) -> Point {
        Point const seen = bend({(x + 0.5) * wide - stage.Shape() / 2, (y + 0.5) * high - 0.5}, t);
        return {((seen.x + stage.Shape() / 2) / wide - 0.5) * 256, ((seen.y + 0.5) / high - 0.5) * 256};
    };
    int32_t const columns = target.width / kStep + 2;
    std::vector<Point> upper(columns), lower(columns);
    std::vector<int32_t> across(target.width), down(target.width);
    for (int32_t y = 0; y < target.height; y++) {
        if (y % kStep == 0) {
            for (int32_t i = 0; i < columns; i++) {
                upper[i] = y == 0 ? seen_at(i * kStep, 0) : lower[i];
                lower[i] = seen_at(i * kStep, y + kStep);
            }
        }
        double const below = double(y % kStep) / kStep;
        auto const between = [&](int32_t i) -> Point {
            return {std::lerp(upper[i].x, lower[i].x, below), std::lerp(upper[i].y, lower[i].y, below)};
        };
        Point left = between(0);
        for (int32_t x = 0; x < target.width; x += kStep) {
            Point const right = between(x / kStep + 1);
            for (int32_t i = 0; i < std::min(kStep, target.width - x); i++) {
                across[x + i] = static_cast<int32_t>(left.x + (right.x - left.x) * i / kStep);
                down[x + i] = static_cast<int32_t>(left.y + (right.y - left.y) * i / kStep);
            }
            left = right;
        }
        SampleRow(mixed, across.data(), down.data(), target.width, target.Row(y));
    }
}

Point Ripple(Point at, double t)
{
    double const distance = std::hypot(at.x, at.y);
    double const height = std::sin(pi * t);
    double const push = 0.035 * height * height * std::sin(distance * 40 - t * 20);
    double const factor = 1 + push / std::max(distance, 0.02);
    return {at.x * factor, at.y * factor};
}

Point Swirl(Point at, double t)
{
    double const height = std::sin(pi * t);
    double const near = std::max(0.0, 1 - std::hypot(at.x, at.y) / 0.9);
    double const angle = 7 * height * height * near * near;
    double const cosine = std::cos(angle), sine = std::sin(angle);
    return {at.x * cosine - at.y * sine, at.x * sine + at.y * cosine};
}

Point Sea(Point at, double t)
{
    double const height = std::sin(pi * t);
    return {at.x + 0.06 * height * height * std::sin(at.y * 14 + t * 12), at.y};
}

// The old page rolls up from its lower right corner.
class Curl {
public:
    Curl(const Stage& stage, double t) : target_(stage.Target()), shape_(stage.Shape())
    {
        // Across the screen, until the whole roll and its shadow have left it.
        double const slant = std::hypot(0.8 * shape_, 1);
        right_ = 0.8 * shape_ / slant;
        down_ = 1 / slant;
        double const corner = (shape_ * right_ + down_) / 2;
        axis_ = std::lerp(corner, -corner - kRadius - 0.12, Ease(t) * 0.6 + t * 0.4);
    }

    void Draw(const Texture& from, const Texture& to) const
    {
        auto const width = static_cast<size_t>(target_.width);
        std::vector<uint16_t> front(width), back(width), shadow(width), gloss(width);
        std::vector<int32_t> across(width), down(width), back_across(width), back_down(width);
        std::vector<uint8_t> paper(width * 4);
        for (int32_t y = 0; y < target_.height; y++) {
            for (int32_t x = 0; x < target_.width; x++) {
                double const px = ((x + 0.5) / target_.width - 0.5) * shape_;
                double const py = (y + 0.5) / target_.height - 0.5;
                // How far the place lies beyond the line where the paper leaves the table.
                double const beyond = px * right_ + py * down_ - axis_;
                double const rise = std::asin(std::clamp(beyond / kRadius, 0.0, 1.0));
                double const before_edge = std::clamp((kRadius - beyond) * target_.height + 0.5, 0.0, 1.0);

                double const lower = beyond > 0 ? kRadius * rise - beyond : 0;
                front[x] = Weight(before_edge * Inside(px + lower * right_, py + lower * down_));
                Place(px + lower * right_, py + lower * down_, across[x], down[x]);

                double const upper = kRadius * (pi - rise) - (beyond > 0 ? beyond : 2 * beyond);
                double const covered = before_edge * Inside(px + upper * right_, py + upper * down_);
                back[x] = Weight(covered);
                // The roll gets darker where it bends away, and shades the paper behind itself.
                double const bent = std::clamp(beyond / kRadius, 0.0, 1.0);
                double const behind = std::clamp(1 + beyond / 0.35, 0.0, 1.0);
                gloss[x] = Weight(0.45 * bent * bent + 0.12 * (1 - behind));
                Place(px + upper * right_, py + upper * down_, back_across[x], back_down[x]);
                double const depth = beyond - kRadius;
                shadow[x] = depth < -kRadius ? 0 : Weight(0.5 * std::clamp(1 - depth / 0.12, 0.0, 1.0));
            }
            uint8_t* const row = target_.Row(y);
            std::copy_n(to.Whole().Row(y), width * 4, row);
            ShadeRow(row, shadow.data(), target_.width);
            SampleRow(from.Whole(), across.data(), down.data(), target_.width, paper.data());
            LayRow(paper.data(), front.data(), target_.width, row);
            SampleRow(from.Whole(), back_across.data(), back_down.data(), target_.width, paper.data());
            TintRow(paper.data(), target_.width, 0xE8E8E8, 190);
            ShadeRow(paper.data(), gloss.data(), target_.width);
            LayRow(paper.data(), back.data(), target_.width, row);
        }
    }

private:
    static constexpr double kRadius = 0.09;

    static uint16_t Weight(double share) { return static_cast<uint16_t>(share * kWhole + 0.5); }

    // Whether a place lies on the page; in between for a pixel on its edge.
    double Inside(double x, double y) const
    {
        double const left = std::min(shape_ / 2 - std::abs(x), 0.5 - std::abs(y));
        return std::clamp(left * target_.height + 0.5, 0.0, 1.0);
    }

    void Place(double x, double y, int32_t& across, int32_t& down) const
    {
        across = static_cast<int32_t>(((x / shape_ + 0.5) * target_.width - 0.5) * 256);
        down = static_cast<int32_t>(((y + 0.5) * target_.height - 0.5) * 256);
    }

    media::PixelTarget target_;
    double shape_;
    double right_;
    double down_;
    double axis_;
};

void PageCurl(const Stage& stage, const Texture& from, const Texture& to, double t)
{
    Curl(stage, t).Draw(from, to);
}

constexpr const char* kWaves = "Waves";

const Recipe kRecipes[] = {
    {120, "Ripple", kWaves, Blend{&Glass<&Ripple>}},
    {121, "Swirl", kWaves, Blend{&Glass<&Swirl>}},
    {122, "Sea", kWaves, Blend{&Glass<&Sea>}},
    {123, "Page curl", kWaves, Blend{&PageCurl}},
};

}

std::span<const Recipe> Waves()
{
    return kRecipes;
}

}
