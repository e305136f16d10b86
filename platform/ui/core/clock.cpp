/*
 * Moves one shared time forward and calls the timers that fall due. running_ holds enabled timers
 * with a positive interval in the order of their start; Restart enters them and Leave takes them
 * out. MoveTo skips missed ticks, while Advance goes from one due time to the next.
 */
#include "clock.h"

namespace ui {

Clock& Clock::Main()
{
    static auto* const clock = new Clock;
    return *clock;
}

// Of several that are due together, the one that was started first.
TTimer* Clock::FirstDue() const
{
    TTimer* first = nullptr;
    for (TTimer* timer : running_)
        if (timer->OnTimer && (!first || timer->due_ < first->due_))
            first = timer;
    return first;
}

std::optional<Milliseconds> Clock::NextDue() const
{
    TTimer* const first = FirstDue();
    return first ? std::optional(first->due_) : std::nullopt;
}

void Clock::MoveTo(Milliseconds time)
{
    for (TTimer* timer = FirstDue(); timer && timer->due_ <= time; timer = FirstDue()) {
        now_ = std::max(now_, timer->due_);
        // Set before the handler, which may restart or delete the timer. With interval 100, due at
        // 100 and time 350, it ticks once and is next due at 450.
        timer->due_ += timer->interval_;
        if (timer->due_ <= time)
            timer->due_ = time + timer->interval_;
        try {
            timer->OnTimer(timer);
        } catch (...) {
            ReportHandlerError();
        }
    }
    now_ = std::max(now_, time);
    // A timer without a listener keeps a whole interval ahead of it.
    for (TTimer* timer : running_)
        if (!timer->OnTimer)
            timer->due_ = now_ + timer->interval_;
}

void Clock::Advance(Milliseconds span)
{
    Milliseconds const end = now_ + span;
    for (auto due = NextDue(); due && *due < end; due = NextDue())
        MoveTo(*due);
    MoveTo(end);
}

void TTimer::SetEnabled(bool enabled)
{
    if (std::exchange(enabled_, enabled) != enabled)
        Restart();
}

void TTimer::SetInterval(Milliseconds interval)
{
    if (std::exchange(interval_, interval) != interval)
        Restart();
}

void TTimer::Restart()
{
    Clock& clock = Clock::Main();
    std::erase(clock.running_, this);
    // An interval of 0 would stay due and keep MoveTo from ending.
    if (!enabled_ || interval_ <= 0)
        return;
    due_ = clock.now_ + interval_;
    clock.running_.push_back(this);
}

void TTimer::Leave()
{
    std::erase(Clock::Main().running_, this);
    TComponent::Leave();
}

}
