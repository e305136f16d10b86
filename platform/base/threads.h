#pragma once
// What the threads of the suite share beside the standard library.

#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <deque>
#include <functional>
#include <future>
#include <mutex>
#include <optional>
#include <thread>
#include <utility>
#include <vector>

namespace base {

// Wakes one waiting thread; a Set that comes before the Wait is not lost.
class Event {
public:
    void Set();
    void Wait();

private:
    std::mutex mutex_;
    std::condition_variable changed_;
    bool set_ = false;
};

// A value that other threads wait for. Unlike std::promise it may be set again, without effect, so that a thread can
// promise at its end what it may have kept before.
template <class T>
class Promise {
public:
    void Set(T value)
    {
        std::lock_guard lock(mutex_);
        if (!value_)
            value_ = std::move(value);
        set_.notify_all();
    }

    const T& Wait()
    {
        std::unique_lock lock(mutex_);
        set_.wait(lock, [&] { return value_.has_value(); });
        return *value_;
    }

private:
    std::mutex mutex_;
    std::condition_variable set_;
    std::optional<T> value_;
};

// Hands items from one thread to another. Push waits while the queue is full, Pop while it is empty.
template <class T>
class BlockingQueue {
public:
    explicit BlockingQueue(size_t capacity = SIZE_MAX) : capacity_(capacity) { }

    // False, and the item is dropped, once the queue is closed.
    bool Push(T item)
    {
        std::unique_lock lock(mutex_);
        changed_.wait(lock, [&] { return closed_ || items_.size() < capacity_; });
        if (closed_)
            return false;
        items_.push_back(std::move(item));
        changed_.notify_all();
        return true;
    }

    // Nothing when the queue is closed and all its items are taken, or whatever error it was closed with is thrown.
    std::optional<T> Pop()
    {
        std::unique_lock lock(mutex_);
        changed_.wait(lock, [&] { return closed_ || !items_.empty(); });
        if (items_.empty() && error_)
            std::rethrow_exception(error_);
        if (items_.empty())
            return std::nullopt;
        std::optional<T> item(std::move(items_.front()));
        items_.pop_front();
        changed_.notify_all();
        return item;
    }

    // Wakes all who wait; Push and an empty Pop fail from now on.
    void Close(std::exception_ptr error = nullptr)
    {
        std::lock_guard lock(mutex_);
        closed_ = true;
        if (!error_)
            error_ = std::move(error);
        changed_.notify_all();
    }

private:
    std::mutex mutex_;
    std::condition_variable changed_;
    std::deque<T> items_;
    size_t const capacity_;
    bool closed_ = false;
    std::exception_ptr error_;
};

// Runs tasks in the order in which they are added: one after the other on one thread, side by side on several. The
// destructor waits until all have run.
class TaskQueue {
public:
    using Task = std::function<void()>;

    // The capacity limits the sum of the costs of unfinished tasks.
    TaskQueue(unsigned threads, int64_t capacity);

    // Waits for room; a task that costs more than the capacity runs alone. What the task throws comes out of the
    // future.
    std::future<void> Add(Task task, int64_t cost = 1);
    void WaitUntilIdle();

private:
    struct Waiting {
        Task task;
        int64_t cost;
        std::promise<void> ended;
    };

    void Run(std::stop_token stop);

    int64_t const capacity_;
    std::mutex mutex_;
    std::condition_variable_any changed_;
    std::deque<Waiting> waiting_;
    size_t unfinished_ = 0;
    int64_t cost_ = 0; // of the unfinished tasks
    std::vector<std::jthread> threads_;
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
