#pragma once
// How a picture in the picture is placed, moved and mixed. Times are milliseconds since the overlay's start, places
// pixels of the main picture.

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

namespace images {

struct Spot {
    double x = 0;
    double y = 0;
};

// A path of cubic Bézier curves joined end to end, each between two times.
class BezierPath {
public:
    BezierPath() = default;
    // Start, two control points and end of the first curve, then three more points for each further one.
    BezierPath(std::vector<double> times, const std::vector<double>& coordinates);
    explicit operator bool() const { return !points_.empty(); }
    Spot At(double ms) const;

private:
    std::vector<double> times_;
    std::vector<Spot> points_;
};

// A value over time, linear between its key frames.
class KeyframedValue {
public:
    KeyframedValue(double value) : points_{{0, value}} { }
    // Pairs of time and value; without any the value stays.
    KeyframedValue(const std::vector<double>& pairs, double otherwise);
    double At(double ms) const;

private:
    struct Point {
        double time;
        double value;
    };
    std::vector<Point> points_;
};

struct TimedTransition {
    double length = 0;
    int32_t transition = 0;
};

struct ColorKey {
    // 0x00BBGGRR
    int32_t color = 0;
    int32_t threshold = 0;
};

struct OverlaySetting {
    // 0 is without end.
    double length = 0;
    double opacity = 1;
    TimedTransition begin;
    TimedTransition end;
    std::optional<ColorKey> key;
    // The overlay's middle; that of the main picture when none is told.
    std::optional<Spot> center;
    BezierPath path;
    KeyframedValue angle = 0;
    KeyframedValue scale = 1;
};

// Nothing when the text is none.
std::optional<OverlaySetting> ReadOverlaySetting(std::string_view xml);

}
