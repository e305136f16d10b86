#pragma once

#include <algorithm>
#include <cmath>

namespace TimeLineEditing {

// A time that is cut out of a timeline: whole milliseconds, and none from before its start.
struct TimeSpan {
    TimeSpan(double time, double duration)
        : begin(std::max(0.0, std::floor(time)))
        , end(std::floor(time) + std::floor(duration))
    {
    }
    bool IsEmpty() const { return !(begin < end); }
    double Duration() const { return end - begin; }

    double const begin;
    double const end;
};

}
