/*
 * Callers and one worker thread share a queue, its byte count and the first failure under one
 * mutex; one condition variable wakes both sides.
 */
#include "job_line.h"

#include <new>

namespace media::files {
namespace {

HRESULT RunGuarded(const JobLine::Job& job)
{
    try {
        return job();
    } catch (const std::bad_alloc&) {
        return E_OUTOFMEMORY;
    }
}

}

JobLine::JobLine(int64_t most_waiting_bytes) : most_bytes_(most_waiting_bytes), thread_([this] { Run(); }) { }

JobLine::~JobLine()
{
    {
        std::lock_guard lock(mutex_);
        ending_ = true;
    }
    changed_.notify_all();
    thread_.join();
}

HRESULT JobLine::Add(int64_t bytes, Job job)
{
    std::unique_lock lock(mutex_);
    // An empty line takes a job of any size: with a limit of 100, one of 150 would else wait
    // forever.
    changed_.wait(lock, [&] { return waiting_.empty() || bytes_ + bytes <= most_bytes_; });
    if (Failed(result_))
        return result_;
    waiting_.push_back({bytes, std::move(job)});
    bytes_ += bytes;
    changed_.notify_all();
    return S_OK;
}

HRESULT JobLine::Finish()
{
    std::unique_lock lock(mutex_);
    changed_.wait(lock, [&] { return waiting_.empty(); });
    return result_;
}

void JobLine::Abort()
{
    std::lock_guard lock(mutex_);
    result_ = E_ABORT;
}

void JobLine::Run()
{
    std::unique_lock lock(mutex_);
    for (;;) {
        changed_.wait(lock, [&] { return ending_ || !waiting_.empty(); });
        if (ending_)
            return;
        // Stays valid while unlocked: push_back moves no deque element, and only this thread pops.
        // Finish() relies on the entry staying until its job is done.
        Waiting& first = waiting_.front();
        if (Succeeded(result_)) {
            lock.unlock();
            HRESULT const result = RunGuarded(first.job);
            // Frees what the job holds before its bytes are given back.
            first.job = nullptr;
            lock.lock();
            // An E_ABORT set meanwhile stays.
            if (Succeeded(result_))
                result_ = result;
        }
        bytes_ -= first.bytes;
        waiting_.pop_front();
        changed_.notify_all();
    }
}

}
