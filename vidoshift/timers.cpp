/*
 * Measures elapsed seconds, with or without pauses, and calls a function repeatedly from a thread
 * of its own.
 */
#include "timers.h"

namespace {

float Seconds(std::chrono::steady_clock::duration duration)
{
    return std::chrono::duration<float>(duration).count();
}

}

float CTimeMeasurer::Elapsed() const
{
    return Seconds(Clock::now() - start_);
}

float CTimeMeasurerExt::Elapsed() const
{
    // While paused, time stands at paused_at_; Resume then adds the pause to total_paused_, so the
    // reading goes on without a jump.
    return Seconds((paused_ ? paused_at_ : Clock::now()) - start_ - total_paused_);
}

void CTimeMeasurerExt::Restart()
{
    start_ = Clock::now();
    total_paused_ = {};
    paused_ = false;
}

void CTimeMeasurerExt::Pause()
{
    if (paused_)
        return;
    paused_ = true;
    paused_at_ = Clock::now();
}

void CTimeMeasurerExt::Resume()
{
    if (!paused_)
        return;
    paused_ = false;
    total_paused_ += Clock::now() - paused_at_;
}

CTimer::CTimer(std::function<void()> on_timer, std::chrono::milliseconds interval)
    : on_timer_(std::move(on_timer))
    , interval_(interval)
    , thread_(&CTimer::Run, this)
{
}

void CTimer::Stop()
{
    {
        std::lock_guard lock(mutex_);
        running_ = false;
    }
    stop_.notify_all();
    if (thread_.joinable())
        thread_.join();
}

void CTimer::Run()
{
    std::unique_lock lock(mutex_);
    // The wait ends early once Stop clears running_. The lock is free during the call, so Stop can
    // set the flag meanwhile. The interval begins anew after each call.
    while (!stop_.wait_for(lock, interval_, [&] { return !running_; })) {
        lock.unlock();
        on_timer_();
        lock.lock();
    }
}
