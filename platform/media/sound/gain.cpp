#include "gain.h"

#include "setting.h"

#include "platform/base/numbers.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace media {
namespace {

// The volume at a time since the effect's beginning, in milliseconds; 1 changes nothing.
using Curve = std::function<double(double ms)>;

// Follows the curve in short straight lines. They lie at fixed places, so a sample is changed alike wherever reading
// began, and a step in the curve does not click.
class Gain : public Effect {
public:
    Gain(Curve curve, const StreamFormat& format, int64_t offset)
        : curve_(std::move(curve))
        , format_(format)
        , next_(offset)
    {
    }

    void Process(Samples& samples) override
    {
        for (size_t i = 0; i < samples.size();) {
            int64_t const place = next_ % kLine;
            double const from = GainAt(next_ - place);
            double const slope = (GainAt(next_ - place + kLine) - from) / kLine;
            for (int64_t line = place; line < kLine && i < samples.size(); line++, next_++) {
                double const gain = from + slope * line;
                for (size_t const end = i + format_.channels; i < end; i++)
                    samples[i] *= gain;
            }
        }
    }

private:
    static constexpr int64_t kLine = 32;

    double GainAt(int64_t sample) const { return curve_(sample * 1000.0 / format_.sample_rate); }

    Curve const curve_;
    StreamFormat const format_;
    int64_t next_;
};

EffectSettings Follow(Curve curve)
{
    return {[curve = std::move(curve)](
                const StreamFormat& format, int64_t offset) { return std::make_unique<Gain>(curve, format, offset); }};
}

// How a fade moves from 0 to 1; documents number them.
using Shape = double (*)(double);
constexpr Shape kShapes[] = {
    [](double x) { return x; },
    // Two sounds that fade into each other this way stay equally loud.
    [](double x) { return std::sin(x * std::numbers::pi / 2); },
    [](double x) { return (1 - std::cos(x * std::numbers::pi)) / 2; },
    [](double x) { return x * x; },
    [](double x) { return std::sqrt(x); },
};

struct Point {
    double time;
    double gain;
};

// A curve through three or more points that never leaves the span of the two it lies between.
double SlopeAt(const std::vector<Point>& points, size_t i)
{
    if (i == 0 || i + 1 == points.size())
        return 0;
    auto slope = [&](size_t from) {
        double const time = points[from + 1].time - points[from].time;
        return time > 0 ? (points[from + 1].gain - points[from].gain) / time : 0;
    };
    double const before = slope(i - 1);
    double const after = slope(i);
    return before * after > 0 ? 2 * before * after / (before + after) : 0;
}

double ValueAt(const std::vector<Point>& points, bool smooth, double time)
{
    auto const after = std::ranges::upper_bound(points, time, {}, &Point::time);
    if (after == points.begin())
        return after->gain;
    if (after == points.end())
        return points.back().gain;
    size_t const i = after - points.begin() - 1;
    double const length = after->time - points[i].time;
    double const x = (time - points[i].time) / length;
    double const change = after->gain - points[i].gain;
    if (!smooth)
        return points[i].gain + change * x;

    double const leave = SlopeAt(points, i) * length;
    double const arrive = SlopeAt(points, i + 1) * length;
    return points[i].gain + x * (leave + x * (3 * change - 2 * leave - arrive + x * (leave + arrive - 2 * change)));
}

}

EffectSettings Amplify(const xml::Node& element, double)
{
    // The name says decibels, yet the scale is that of the natural logarithm: half the volume is 20 * ln 0.5.
    double const level = Read({"dbAmplify", 0, -100, 100}, element);
    double const gain = level <= -100 ? 0 : std::exp(level / 20);
    return Follow([gain](double) { return gain; });
}

EffectSettings Silence(const xml::Node&, double)
{
    return Follow([](double) { return 0.0; });
}

EffectSettings Invert(const xml::Node&, double)
{
    return Follow([](double) { return -1.0; });
}

EffectSettings Fade(const xml::Node& element, double length)
{
    double const begin = Read({"pcAmplifyBegin", 0, 0, 1000}, element) / 100;
    double const end = Read({"pcAmplifyEnd", 100, 0, 1000}, element) / 100;
    auto const type = static_cast<size_t>(Read({"Type", 0, 0, 1000}, element));
    Shape const shape = kShapes[type < std::size(kShapes) ? type : 0];
    return Follow([=](double ms) {
        double const x = length > 0 ? std::clamp(ms / length, 0.0, 1.0) : 1;
        // A fade out is a fade in backwards.
        return end >= begin ? begin + (end - begin) * shape(x) : end + (begin - end) * shape(1 - x);
    });
}

EffectSettings Envelope(const xml::Node& element, double)
{
    auto const times = base::ReadDoubles(element.Attribute("TimeArray").value_or(""));
    auto const percentages = base::ReadDoubles(element.Attribute("pcAmplifyArray").value_or(""));
    std::vector<Point> points;
    for (size_t i = 0; i < std::min(times.size(), percentages.size()); i++)
        points.push_back({times[i], percentages[i] / 100});
    if (points.empty())
        return Follow([](double) { return 1.0; });

    std::ranges::stable_sort(points, {}, &Point::time);
    bool const smooth = Read({"SplineType", 0, 0, 1}, element) == 1;
    return Follow([points = std::move(points), smooth](double ms) { return ValueAt(points, smooth, ms); });
}

}
