#include "recipe.h"

#include "platform/graphics/mix.h"
#include "platform/media/images/drawing/warp.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

namespace images {
namespace {

using std::numbers::pi;

// The pictures fade into each other under moving glass: `bend` says which place is seen at a place, both from the
// middle of the screen, which is 1 high.
template <Point (*bend)(Point, double)>
void Glass(const Stage& stage, const Texture& from, const Texture& to, double t)
{
    PixelTarget const& target = stage.Target();
    std::vector<uint8_t> bytes(size_t(target.width) * target.height * 4);
    PixelTarget const mixed{bytes.data(), target.width * ptrdiff_t(4), target.width, target.height};
    double const share = Ease(std::clamp(t * 1.6 - 0.3, 0.0, 1.0));
    Mix(from.Whole(), to.Whole(), static_cast<int>(std::lround(share * kWhole)), mixed);

    Warp(mixed, stage, [t](Point at) { return bend(at, t); });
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
    Curl(const Stage& stage, const Texture& from, const Texture& to, double t)
        : target_(stage.Target())
        , shape_(stage.Shape())
        , from_(from)
        , to_(to)
        , front_(target_.width)
        , back_(target_.width)
        , shadow_(target_.width)
        , gloss_(target_.width)
        , paper_(size_t(target_.width) * 4)
    {
        // Across the screen, until the whole roll and its shadow have left it.
        double const slant = std::hypot(0.8 * shape_, 1);
        way_ = {0.8 * shape_ / slant, 1 / slant};
        double const corner = (shape_ * way_.x + way_.y) / 2;
        axis_ = std::lerp(corner, -corner - kRadius - kShadow, Ease(t) * 0.6 + t * 0.4);
    }

    void Draw()
    {
        for (int32_t y = 0; y < target_.height; y++) {
            for (int32_t x = 0; x < target_.width; x++)
                Bend(x, {((x + 0.5) / target_.width - 0.5) * shape_, (y + 0.5) / target_.height - 0.5});
            uint8_t* const row = target_.Row(y);
            std::copy_n(to_.Whole().Row(y), paper_.size(), row);
            ShadeRow(row, shadow_.data(), target_.width);
            Sample(front_);
            BlendRow(paper_.data(), front_.weights.data(), target_.width, row);
            Sample(back_);
            TintRow(paper_.data(), target_.width, 0xE8E8E8, 190);
            ShadeRow(paper_.data(), gloss_.data(), target_.width);
            BlendRow(paper_.data(), back_.weights.data(), target_.width, row);
        }
    }

private:
    static constexpr double kRadius = 0.09;
    static constexpr double kShadow = 0.12;

    // One side of the paper along a row of the screen: which place of the page is seen there, and how much of it.
    struct Side {
        explicit Side(int32_t width) : weights(width), across(width), down(width) { }
        std::vector<uint16_t> weights;
        std::vector<int32_t> across;
        std::vector<int32_t> down;
    };

    // Finds what the viewer sees at a place: the page's front, its back above it, and their shadows.
    void Bend(int32_t x, Point at)
    {
        // How far the place lies beyond the line where the paper leaves the table.
        double const beyond = at.x * way_.x + at.y * way_.y - axis_;
        double const bent = std::clamp(beyond / kRadius, 0.0, 1.0);
        double const rise = std::asin(bent);
        double const before_edge = std::clamp((kRadius - beyond) * target_.height + 0.5, 0.0, 1.0);
        Put(front_, x, at, beyond > 0 ? kRadius * rise - beyond : 0, before_edge);
        Put(back_, x, at, kRadius * (pi - rise) - (beyond > 0 ? beyond : 2 * beyond), before_edge);

        // The roll gets darker where it bends away, and shades the new picture before itself.
        double const behind = std::clamp(-beyond / 0.35, 0.0, 1.0);
        gloss_[x] = Weight(0.45 * bent * bent + 0.12 * behind);
        shadow_[x] = beyond < 0 ? 0 : Weight(0.5 * std::clamp(1 - (beyond - kRadius) / kShadow, 0.0, 1.0));
    }

    // The paper there lies that much further along the way when it is flat.
    void Put(Side& side, int32_t x, Point at, double further, double seen)
    {
        Point const page{at.x + further * way_.x, at.y + further * way_.y};
        // In between for a pixel on the page's edge.
        double const inside = std::min(shape_ / 2 - std::abs(page.x), 0.5 - std::abs(page.y)) * target_.height + 0.5;
        side.weights[x] = Weight(seen * std::clamp(inside, 0.0, 1.0));
        side.across[x] = static_cast<int32_t>(((page.x / shape_ + 0.5) * target_.width - 0.5) * 256);
        side.down[x] = static_cast<int32_t>(((page.y + 0.5) * target_.height - 0.5) * 256);
    }

    void Sample(const Side& side)
    {
        SampleRow(from_.Whole(), side.across.data(), side.down.data(), target_.width, paper_.data());
    }

    static uint16_t Weight(double share) { return static_cast<uint16_t>(share * kWhole + 0.5); }

    PixelTarget target_;
    double shape_;
    const Texture& from_;
    const Texture& to_;
    Point way_;
    double axis_;

    Side front_;
    Side back_;
    std::vector<uint16_t> shadow_;
    std::vector<uint16_t> gloss_;
    std::vector<uint8_t> paper_;
};

void PageCurl(const Stage& stage, const Texture& from, const Texture& to, double t)
{
    Curl(stage, from, to, t).Draw();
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
