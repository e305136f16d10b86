/*
 * Implements a wake-up event, a task queue with a cost limit, a periodic timer and calls for
 * thread priority and processors. In the queue, Add, WaitUntilIdle and the workers share one mutex
 * and one condition, so each change wakes all of them to check again.
 */
#include "threads.h"

#include <algorithm>
#include <sched.h>
#include <sys/resource.h>
#include <unistd.h>

namespace base {

void Event::Set()
{
    std::lock_guard lock(mutex_);
    set_ = true;
    changed_.notify_one();
}

void Event::Wait()
{
    std::unique_lock lock(mutex_);
    changed_.wait(lock, [&] { return set_; });
    // Cleared under the lock, so one Set releases one Wait; several Sets before it count as one.
    set_ = false;
}

TaskQueue::TaskQueue(unsigned threads, int64_t capacity) : capacity_(capacity)
{
    for (unsigned i = 0; i < threads; i++)
        threads_.emplace_back([this](std::stop_token stop) { Run(stop); });
}

std::future<void> TaskQueue::Add(Task task, int64_t cost)
{
    std::unique_lock lock(mutex_);
    // With capacity 10 and 8 in use, a cost of 3 waits; a cost of 12 waits until nothing is
    // unfinished.
    changed_.wait(lock, [&] { return unfinished_ == 0 || cost_ + cost <= capacity_; });
    waiting_.push_back({std::move(task), cost, {}});
    std::future<void> ended = waiting_.back().ended.get_future();
    unfinished_++;
    cost_ += cost;
    changed_.notify_all();
    return ended;
}

void TaskQueue::WaitUntilIdle()
{
    std::unique_lock lock(mutex_);
    changed_.wait(lock, [&] { return unfinished_ == 0; });
}

void TaskQueue::Run(std::stop_token stop)
{
    std::unique_lock lock(mutex_);
    // After a stop request this still returns true while tasks are waiting, so the destructor
    // drains the queue.
    while (changed_.wait(lock, stop, [&] { return !waiting_.empty(); })) {
        auto [task, cost, ended] = std::move(waiting_.front());
        waiting_.pop_front();
        lock.unlock();
        std::exception_ptr error;
        try {
            task();
        } catch (...) {
            error = std::current_exception();
        }
        // Frees what the task captured before the future wakes anyone.
        task = nullptr;
        error ? ended.set_exception(error) : ended.set_value();
        lock.lock();
        unfinished_--;
        cost_ -= cost;
        changed_.notify_all();
    }
}

PeriodicTimer::PeriodicTimer(std::chrono::milliseconds interval, std::function<void()> tick)
    : thread_([interval, tick = std::move(tick)](std::stop_token stop) {
        std::mutex mutex;
        std::condition_variable_any stopped;
        std::unique_lock lock(mutex);
        for (;;) {
            // Ends after the interval or at once on a stop request.
            stopped.wait_for(lock, stop, interval, [] { return false; });
            if (stop.stop_requested())
                return;
            tick();
        }
    })
{
}

PeriodicTimer::~PeriodicTimer()
{
    thread_.request_stop();
    // A thread cannot join itself, so a tick that destroys its timer detaches the thread.
    if (thread_.get_id() == std::this_thread::get_id())
        thread_.detach();
}

int CurrentThread()
{
    return gettid();
}

bool SetThreadPriority(int thread, int priority)
{
    // Nice values run the other way: 2 becomes -10, -2 becomes 10.
    return setpriority(PRIO_PROCESS, thread, std::clamp(priority, -2, 2) * -5) == 0;
}

uint64_t ProcessorsOfProcess()
{
    cpu_set_t set;
    if (sched_getaffinity(getpid(), sizeof set, &set) != 0)
        return 0;
    uint64_t processors = 0;
    for (int i = 0; i < 64; i++)
        processors |= uint64_t(CPU_ISSET(i, &set) != 0) << i;
    return processors;
}

bool SetProcessors(int thread, uint64_t processors)
{
    cpu_set_t set;
    CPU_ZERO(&set);
    for (int i = 0; i < 64; i++) {
        if (processors >> i & 1)
            CPU_SET(i, &set);
    }
    return sched_setaffinity(thread, sizeof set, &set) == 0;
}

}
