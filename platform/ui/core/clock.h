#pragma once
// The one time of all windows: timers, hints, double clicks and animations follow it. A host moves it on; a test steps
// it.

#include "component.h"

#include <optional>

namespace ui {

using Milliseconds = int64_t;

class TTimer;

class Clock {
public:
    static Clock& Main();

    Milliseconds Now() const { return now_; }
    // The time outside. Runs what falls due on the way, in its order; a timer that missed several ticks gets one.
    void MoveTo(Milliseconds time);
    // Lets time pass as if nothing came late: every tick comes, at its own time.
    void Advance(Milliseconds span);
    // When the next timer falls due.
    std::optional<Milliseconds> NextDue() const;

private:
    friend TTimer;
    TTimer* FirstDue() const;

    Milliseconds now_ = 0;
    std::vector<TTimer*> running_;
};

// Calls OnTimer again and again, first after one interval. It stands still while it is disabled, its interval is 0 or
// nobody listens.
class TTimer : public TComponent {
public:
    explicit TTimer(TComponent* owner) : TComponent(owner) { Restart(); }
    // One that nobody owns and that is not enabled yet.
    TTimer(Milliseconds interval, TNotifyEvent on_timer)
        : TComponent(nullptr)
        , OnTimer(std::move(on_timer))
        , enabled_(false)
        , interval_(interval)
    {
    }
    ~TTimer() override { Leave(); }

    bool Enabled() const { return enabled_; }
    // Both begin a new interval when they change something.
    void SetEnabled(bool enabled);
    void SetInterval(Milliseconds interval);
    Milliseconds Interval() const { return interval_; }
    // Begins a new interval in any case.
    void Restart();

    TNotifyEvent OnTimer;

protected:
    void Leave() override;

private:
    friend Clock;

    bool enabled_ = true;
    Milliseconds interval_ = 1000;
    Milliseconds due_ = 0;
};

}
