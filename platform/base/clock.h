/*
 * Measures elapsed seconds by one subtraction: Resume moves the start forward by the length of the
 * pause, so that the pause drops out.
 */
#pragma once

#include <chrono>
#include <utility>

namespace base {

// Runs from the start; time spent in a pause does not count.
class Stopwatch {
public:
    using Clock = std::chrono::steady_clock;

    double Seconds() const
    {
        return std::chrono::duration<double>((paused_ ? paused_at_ : Clock::now()) - start_).count();
    }
    void Pause()
    {
        // A second Pause keeps the moment of the first.
        if (!std::exchange(paused_, true))
            paused_at_ = Clock::now();
    }
    void Resume()
    {
        if (std::exchange(paused_, false))
            start_ += Clock::now() - paused_at_;
    }
    void Restart() { *this = Stopwatch(); }

private:
    Clock::time_point start_ = Clock::now();
    Clock::time_point paused_at_;
    bool paused_ = false;
};

}
