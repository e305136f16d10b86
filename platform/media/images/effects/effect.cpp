/*
 * Turns an element's attributes into numbers within usable bounds, and makes an effect out of a
 * plain change of a picture. Share and Area both read through Number, so its bounds apply before
 * their own narrower ones. Mixed runs the change at full strength first and then blends the result
 * with the picture by the current strength.
 */
#include "effect.h"

#include "platform/base/numbers.h"
#include "platform/graphics/mix.h"

#include <algorithm>
#include <cmath>

namespace images {

double Settings::Number(std::string_view name, double otherwise) const
{
    auto const text = element_.Attribute(name);
    // No size, angle or time means anything beyond.
    return text ? std::clamp(base::ReadDouble(*text), -1e9, 1e9) : otherwise;
}

int32_t Settings::Int(std::string_view name, int32_t otherwise) const
{
    auto const text = element_.Attribute(name);
    return text ? base::ReadInt(*text) : otherwise;
}

double Settings::Share(double least, double otherwise) const
{
    return std::clamp(Number("value", otherwise * 100) / 100, least, 1.0);
}

Part Settings::Area() const
{
    constexpr double kSmallest = 0.001;
    auto const side = [this](std::string_view begin_name, std::string_view end_name, double& begin, double& end) {
        // A beginning at 1 is pulled back to 0.999, and an end at or before the beginning moves to
        // 0.001 behind it.
        begin = std::clamp(Number(begin_name, 0), 0.0, 1 - kSmallest);
        end = std::clamp(Number(end_name, 1), begin + kSmallest, 1.0);
    };
    Part area;
    side("rect-left", "rect-right", area.left, area.right);
    side("rect-top", "rect-bottom", area.top, area.bottom);
    return area;
}

// The mix is written into the frame that `change` returns, so that must be a frame of its own, as
// large as the picture.
Effect Mixed(std::function<Frame(const Frame&)> change)
{
    return [change = std::move(change)](const Frame& picture, const Strength& strength) {
        Frame const changed = change(picture);
        auto const weight = static_cast<int>(std::lround(strength.Now() * graphics::kWhole));
        if (!changed || weight == graphics::kWhole)
            return changed;
        PixelView const from = media::View(*picture);
        PixelTarget const to = media::Target(*changed);
        for (int32_t y = 0; y < from.height; y++)
            graphics::MixBytes(from.Row(y), to.Row(y), weight, from.width * 4, to.Row(y));
        return changed;
    };
}

}
