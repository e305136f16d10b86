#pragma once

#include <chrono>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <thread>

// A stopwatch that runs from its making.
class CTimeMeasurer {
public:
    virtual ~CTimeMeasurer() = default;
    // In seconds.
    virtual float Elapsed() const;

protected:
    using Clock = std::chrono::steady_clock;
    Clock::time_point start_ = Clock::now();
};

// A stopwatch that can be paused.
class CTimeMeasurerExt : public CTimeMeasurer {
public:
    float Elapsed() const override;
    // Begins anew from 0, running.
    void Restart();
    void Pause();
    void Resume();

private:
    bool paused_ = false;
    Clock::time_point paused_at_;
    Clock::duration total_paused_{};
};

// Calls its owner again and again from a thread of its own. The owner keeps it as its last member, or stops it before
// anything that the call uses goes away.
class CTimer {
public:
    explicit CTimer(std::function<void()> on_timer, std::chrono::milliseconds interval = std::chrono::milliseconds(40));
    CTimer(const CTimer&) = delete;
    ~CTimer() { Stop(); }
    // Waits for a call that is under way; so it must not come from within one.
    void Stop();

private:
    void Run();

    std::function<void()> const on_timer_;
    std::chrono::milliseconds const interval_;
    std::mutex mutex_;
    std::condition_variable stop_;
    bool running_ = true;
    std::thread thread_;
};
