/*
 * Plays a transition, from the choice of its recipe to the finished pixels. Mix returns a plain
 * copy where one will do; otherwise it brings both pictures into layers and lets Draw paint them
 * on a new frame. Draw hands the work to the recipe's scene or blend, or to DrawWipe, which
 * changes pixels in the order given by a map. The map is kept in the object from one call to the
 * next.
 */
#include "transition.h"

#include "platform/graphics/mix.h"

#include "platform/base/vectorize.h"

#include <algorithm>
#include <cmath>

namespace images {
namespace {

constexpr int kCrossfade = 1;
constexpr int kLast = 65535;

// The list must hold a recipe with id 1, because the fallback for an unknown id uses the search's
// result without a test.
const Recipe* FindRecipe(int32_t id)
{
    if (id <= 0)
        return nullptr;
    auto const& all = AllTransitions();
    auto const found = std::ranges::find(all, id, &Recipe::id);
    return found != all.end() ? *found : *std::ranges::find(all, kCrossfade, &Recipe::id);
}

bool IsAlike(const IKIVUncompressedVideoFrame& a, const IKIVUncompressedVideoFrame& b)
{
    return a.Width() == b.Width() && a.Height() == b.Height() && a.ColorSpace() == b.ColorSpace();
}

VECTORIZED void WeighRow(const uint16_t* order, float level, float slope, int32_t width, uint16_t* weights)
{
    for (int32_t x = 0; x < width; x++) {
        float const weight = (level - order[x]) * slope;
        weights[x] =
            static_cast<uint16_t>(static_cast<int32_t>(std::min(std::max(weight, 0.0f), float(kWhole)) + 0.5f));
    }
}

std::vector<uint16_t> MakeOrder(const Wipe& wipe, int32_t width, int32_t height, double shape)
{
    std::vector<float> exact(size_t(width) * height);
    for (int32_t y = 0; y < height; y++) {
        for (int32_t x = 0; x < width; x++) {
            double const order = wipe.order((x + 0.5) / width, (y + 0.5) / height, shape);
            exact[size_t(y) * width + x] = static_cast<float>(order);
        }
    }
    // Recipes may give numbers of any range, even negative ones, as they are stretched here to 0
    // to 65535. If all places have the same number, the limit of 1e-6 avoids a division by zero
    // and all get 0.
    auto const [lowest, highest] = std::ranges::minmax(exact);
    float const scale = kLast / std::max(highest - lowest, 1e-6f);
    std::vector<uint16_t> order(exact.size());
    std::ranges::transform(exact, order.begin(),
        [lowest = lowest, scale](float value) { return static_cast<uint16_t>((value - lowest) * scale); });
    if (!wipe.even)
        return order;

    // Ranks the pixels, so that they change at an even pace. Values 0, 0, 10 and 65535 have 0, 0,
    // 2 and 3 pixels before them and become 0, 0, 32767 and 49151.
    std::vector<uint32_t> before(kLast + 1);
    for (uint16_t value : order)
        before[value]++;
    uint32_t sum = 0;
    for (uint32_t& count : before)
        count = std::exchange(sum, sum + count);
    for (uint16_t& value : order)
        value = static_cast<uint16_t>(uint64_t(before[value]) * kLast / order.size());
    return order;
}

}

const std::vector<const Recipe*>& AllTransitions()
{
    static const std::vector<const Recipe*> all = [] {
        std::vector<const Recipe*> list;
        for (auto recipes : {Fades(), Wipes(), Shapes(), Tiles(), Slides(), Turns(), Waves()}) {
            for (const Recipe& recipe : recipes)
                list.push_back(&recipe);
        }
        return list;
    }();
    return all;
}

// Hashes the pair to a number from 0 to 1, both included; the same pair gives the same number
// again.
double Noise(int32_t column, int32_t row)
{
    uint32_t mixed = uint32_t(column) * 0x9E3779B1u ^ uint32_t(row) * 0x85EBCA77u;
    mixed = (mixed ^ mixed >> 15) * 0x2C1B3C6Du;
    mixed = (mixed ^ mixed >> 12) * 0x297A2D39u;
    return (mixed ^ mixed >> 15) / 4294967295.0;
}

Transition::Transition(int32_t id) : recipe_(FindRecipe(id)) { }

Frame Transition::Mix(const Frame& from, const Frame& to, double completeness)
{
    Way const way = WayAt(completeness);
    if (way == Way::Old)
        return media::Copy(from);
    // A new picture of another size or colour space takes the longer way through the layers even
    // at the end.
    if (way == Way::New && IsAlike(*from, *to)) {
        Frame copy = media::Copy(to);
        media::CopyTime(*from, *copy);
        return copy;
    }
    from_.Set(from);
    to_.Set(to, from->Width(), from->Height());
    return PaintNewFrame(from, from_.IsOpaque() && to_.IsOpaque(),
        [&](const Stage& stage) { Draw(from_.Picture(), to_.Picture(), completeness, stage); });
}

Transition::Way Transition::WayAt(double completeness) const
{
    // Without a recipe the picture changes at once.
    if (completeness <= 0 || (!recipe_ && completeness < 0.5))
        return Way::Old;
    // Between is never returned without a recipe, so Draw may then use recipe_ untested.
    return completeness >= 1 || !recipe_ ? Way::New : Way::Between;
}

void Transition::Draw(const Texture& from, const Texture& to, double completeness, const Stage& stage)
{
    Way const way = WayAt(completeness);
    if (way != Way::Between) {
        Copy(way == Way::Old ? from.Whole() : to.Whole(), stage.Target());
    } else if (auto* const wipe = std::get_if<Wipe>(&recipe_->way)) {
        DrawWipe(*wipe, from, to, completeness, stage);
    } else if (auto* const scene = std::get_if<Scene>(&recipe_->way)) {
        // Sheets need not cover the whole target, so it is emptied first. A blend gets no such
        // help and has to fill the target itself.
        stage.Clear();
        scene->draw(stage, from, to, completeness);
    } else {
        std::get<Blend>(recipe_->way).draw(stage, from, to, completeness);
    }
}

void Transition::DrawWipe(
    const Wipe& wipe, const Texture& from, const Texture& to, double completeness, const Stage& stage)
{
    PixelTarget const& target = stage.Target();
    // The recipe is set once, in the constructor, so size and shape are enough to tell whether the
    // map still fits.
    if (order_width_ != target.width || order_height_ != target.height || order_shape_ != stage.Shape()) {
        order_ = MakeOrder(wipe, target.width, target.height, stage.Shape());
        order_width_ = target.width;
        order_height_ = target.height;
        order_shape_ = stage.Shape();
    }
    // Level runs beyond kLast by the border, so that the last pixels can finish too. With a
    // softness of 0.12 the border is about 7864. At completeness 0.5 level is then about 36700:
    // orders up to 28835 are all new, 32767 is half changed, and those above level are still old.
    // Softness must be above 0, as the border is a divisor.
    auto const border = static_cast<float>(wipe.softness * kLast);
    auto const level = static_cast<float>(completeness) * (kLast + border);
    std::vector<uint16_t> weights(target.width);
    for (int32_t y = 0; y < target.height; y++) {
        WeighRow(&order_[size_t(y) * target.width], level, kWhole / border, target.width, weights.data());
        MixRow(from.Whole().Row(y), to.Whole().Row(y), weights.data(), target.width, target.Row(y));
    }
}

}
