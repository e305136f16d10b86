#pragma once
// What the threads of the suite share beside the standard library.

#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <deque>
#include <functional>
#include <mutex>
#include <optional>
#include <thread>

namespace base {

// Hands things from one thread to another; whoever finds it full or empty waits.
template <class T>
class BlockingQueue {
public:
    explicit BlockingQueue(size_t most) : most_(most) { }

    // False, and the item is dropped, once the queue is closed.
    bool Push(T item)
    {
        std::unique_lock lock(mutex_);
        changed_.wait(lock, [&] { return closed_ || items_.size() < most_; });
        if (closed_)
            return false;
        items_.push_back(std::move(item));
        changed_.notify_all();
        return true;
    }

    // Nothing when the queue is closed and all its items are taken.
    std::optional<T> Pop()
    {
        std::unique_lock lock(mutex_);
        changed_.wait(lock, [&] { return closed_ || !items_.empty(); });
        if (items_.empty())
            return std::nullopt;
        std::optional<T> item(std::move(items_.front()));
        items_.pop_front();
        changed_.notify_all();
        return item;
    }

    // Nobody waits from now on.
    void Close()
    {
        std::lock_guard lock(mutex_);
        closed_ = true;
        changed_.notify_all();
    }

private:
    std::mutex mutex_;
    std::condition_variable changed_;
    std::deque<T> items_;
    size_t const most_;
    bool closed_ = false;
};

// Calls a function again and again on a thread of its own, with the interval between a call and the next.
class PeriodicTimer {
public:
    PeriodicTimer(std::chrono::milliseconds interval, std::function<void()> tick);
    // Waits for a call that runs, unless it is the call itself that ends its timer.
    ~PeriodicTimer();

private:
    std::jthread thread_;
};

// The system's number of the calling thread.
int CurrentThread();

// From -2 to 2, 0 being normal. The system may refuse to raise a priority, even one that was lowered before.
bool SetThreadPriority(int thread, int priority);

// Sets of processors; bit 0 is the first.
uint64_t ProcessorsOfProcess();
bool SetProcessors(int thread, uint64_t processors);

}
