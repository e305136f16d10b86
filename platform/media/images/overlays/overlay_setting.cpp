/*
 * Reads the XML of an overlay into an OverlaySetting and works out its moving values for a given
 * time. ReadOverlaySetting fills the setting once; afterwards BezierPath::At and
 * KeyframedValue::At are asked for each moment and change nothing. The constructors bring the
 * lists into the form the At methods rely on: sorted times, matching lengths and at least one key
 * frame.
 */
#include "overlay_setting.h"

#include "platform/base/numbers.h"
#include "platform/xml/document.h"

#include <algorithm>
#include <cmath>

namespace images {
namespace {

constexpr double kFar = 1e6;

double Number(const xml::Node& element, std::string_view attribute)
{
    return base::ReadDouble(element.Attribute(attribute).value_or(""));
}

// Keeps places and key values within a million either way, so later sums stay finite even for an
// infinite input.
double Near(double value)
{
    return std::clamp(value, -kFar, kFar);
}

TimedTransition ReadTransition(const xml::Node& element)
{
    return {Number(element, "Time"), base::ReadInt(element.Attribute("effectid").value_or(""))};
}

std::vector<double> List(const xml::Node& element, std::string_view attribute)
{
    return base::ReadDoubles(element.Attribute(attribute).value_or(""));
}

}

BezierPath::BezierPath(std::vector<double> times, const std::vector<double>& coordinates) : times_(std::move(times))
{
    // A refused path has no points and converts to false; ask that before calling At. The times
    // must be sorted for the binary search there.
    if (times_.size() < 2 || !std::ranges::is_sorted(times_) || coordinates.size() < 8)
        return;
    // As many curves as both lists hold.
    size_t const curves = std::min(times_.size() - 1, (coordinates.size() / 2 - 1) / 3);
    times_.resize(curves + 1);
    for (size_t i = 0; i <= curves * 3; i++)
        points_.push_back({Near(coordinates[i * 2]), Near(coordinates[i * 2 + 1])});
}

Spot BezierPath::At(double ms) const
{
    // The first and last times are left out of the search, so next always has a time before it.
    // With times 0, 1000 and 3000, 2000 finds the second curve, at t 0.5 and from point 3. Times
    // outside the path are held at its ends by the clamp.
    auto const next = std::upper_bound(times_.begin() + 1, times_.end() - 1, ms);
    double const begin = next[-1], length = *next - begin;
    double const t = length > 0 ? std::clamp((ms - begin) / length, 0.0, 1.0) : 1;
    const Spot* const p = &points_[(next - times_.begin() - 1) * 3];
    double const shares[] = {(1 - t) * (1 - t) * (1 - t), 3 * t * (1 - t) * (1 - t), 3 * t * t * (1 - t), t * t * t};
    Spot spot;
    for (int i = 0; i < 4; i++) {
        spot.x += p[i].x * shares[i];
        spot.y += p[i].y * shares[i];
    }
    return spot;
}

KeyframedValue::KeyframedValue(const std::vector<double>& pairs, double otherwise)
{
    // A last number without a partner is dropped.
    for (size_t i = 0; i + 1 < pairs.size(); i += 2)
        points_.push_back({pairs[i], Near(pairs[i + 1])});
    // Stable, so of two key frames at the same time the later in the list wins from that time on,
    // which makes a jump.
    std::ranges::stable_sort(points_, {}, &Point::time);
    if (points_.empty())
        points_.push_back({0, otherwise});
}

double KeyframedValue::At(double ms) const
{
    auto const next = std::ranges::upper_bound(points_, ms, {}, &Point::time);
    if (next == points_.begin())
        return next->value;
    if (next == points_.end())
        return points_.back().value;
    // next lies after ms and the one before it does not, so the divisor is above 0. Between 10 at
    // 0 and 30 at 1000, 250 gives 15.
    return std::lerp(next[-1].value, next->value, (ms - next[-1].time) / (next->time - next[-1].time));
}

std::optional<OverlaySetting> ReadOverlaySetting(std::string_view xml)
{
    xml::Document document;
    if (!document.Load(xml))
        return std::nullopt;
    xml::Node const root = document.Root();

    OverlaySetting setting;
    // An end before the start becomes 0, which stands for no end.
    setting.length = std::max(Number(root, "EndTime") - Number(root, "StartTime"), 0.0);
    if (xml::Node const alpha = root.Child("AlphaTransparency"))
        setting.opacity = std::clamp(base::ReadInt(alpha.Text()), 0, 255) / 255.0;
    setting.begin = ReadTransition(root.Child("VideoComposeBegin"));
    setting.end = ReadTransition(root.Child("VideoComposeEnd"));
    if (xml::Node const key = root.Child("ChromokeySetting"); Number(key, "Type") == 1) {
        setting.key = ColorKey{base::ReadInt(key.Attribute("color").value_or("")),
            std::clamp(base::ReadInt(key.Attribute("threshold").value_or("")), 0, 255)};
    }
    xml::Node const x = root.Child("centerx"), y = root.Child("centery");
    if (x && y)
        setting.center = Spot{Near(base::ReadDouble(x.Text())), Near(base::ReadDouble(y.Text()))};
    xml::Node const curve = root.Child("CubicBezierCurve");
    setting.path = BezierPath(List(curve, "Time"), List(curve, "Points"));
    xml::Node const rotate = root.Child("Rotate");
    // The fixed angle counts only when there are no key frames.
    setting.angle = KeyframedValue(List(rotate, "Units"), Near(Number(rotate, "Angle")));
    setting.scale = KeyframedValue(List(root.Child("Scale"), "Units"), 1);
    return setting;
}

}
