#include "effect.h"

#include "platform/base/numbers.h"

#include <algorithm>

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

Part Settings::Area() const
{
    constexpr double kSmallest = 0.001;
    auto const side = [this](std::string_view begin_name, std::string_view end_name, double& begin, double& end) {
        begin = std::clamp(Number(begin_name, 0), 0.0, 1 - kSmallest);
        end = std::clamp(Number(end_name, 1), begin + kSmallest, 1.0);
    };
    Part area;
    side("rect-left", "rect-right", area.left, area.right);
    side("rect-top", "rect-bottom", area.top, area.bottom);
    return area;
}

}
