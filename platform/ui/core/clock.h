#pragma once
// The one time of all windows: timers, hints, double clicks and animations follow it. A host moves it on; a test steps
// it.

#include "component.h"

#include <chrono>
#include <optional>

namespace ui {

using Milliseconds = int64_t;

class TTimer;

class Clock {
public:
    static Clock& Main();

    Milliseconds Now() const { return now_; }
    // Runs what falls due on the way, in its order, each tick at its own time.
    void MoveTo(Milliseconds time);
    void Advance(Milliseconds span) { MoveTo(now_ + span); }
    // When the next timer falls due.
    std::optional<Milliseconds> NextDue() const;

private:
    friend TTimer;
    Milliseconds now_ = 0;
    std::vector<TTimer*> running_;
};

// Calls OnTimer again and again, first after one interval. It stands still while it is disabled, its interval is 0 or
// nobody listens. A late clock brings one tick, not all that were missed.
class TTimer : public TComponent {
public:
    explicit TTimer(TComponent* owner) : TComponent(owner) { }
    ~TTimer() override;

    bool Enabled() const { return enabled_; }
    // Both begin a new interval when they change something.
    void SetEnabled(bool enabled);
    void SetInterval(Milliseconds interval);
    Milliseconds Interval() const { return interval_; }
    // Begins a new interval in any case.
    void Restart();

    TNotifyEvent OnTimer;

private:
    friend Clock;
    void Schedule();

    bool enabled_ = true;
    Milliseconds interval_ = 1000;
    Milliseconds due_ = 0;
};

}
