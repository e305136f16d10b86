/*
 * Runs a derived class's Run() on a thread of its own and lets other threads pause, stop and watch
 * it. Pausing and stopping only set flags under mutex_; they take effect when Run() calls
 * ShouldContinue(), so Run() has to call it often.
 */
#include "base_thread.h"

#include "platform/base/threads.h"
#include "platform/com/results.h"

#include <algorithm>
#include <system_error>

namespace vidoshift {

CBaseThread::CBaseThread(uint64_t affinity_mask)
    : affinity_mask_(affinity_mask ? affinity_mask : base::ProcessorsOfProcess())
{
}

bool CBaseThread::Start(int32_t priority)
{
    if (thread_.joinable())
        return false;
    priority_ = priority;
    // Set before the thread exists: a short Run() could otherwise clear it first and leave it true
    // for good.
    running_ = true;
    try {
        thread_ = std::thread(&CBaseThread::ThreadProc, this);
    } catch (const std::system_error&) {
        running_ = false;
        return false;
    }
    return true; // it may have ended already
}

void CBaseThread::ThreadProc()
{
    // Published before priority_ is read, while SetPriority() stores priority_ before it reads the
    // id, so a change made during the start is not lost.
    thread_id_ = base::CurrentThread();
    base::SetProcessors(thread_id_, affinity_mask_);
    base::SetThreadPriority(thread_id_, priority_);
    try {
        Run();
    } catch (...) {
        error_ = {UniversalConverter::kOtherFailure, com::ResultOfException()};
    }
    // Comes after error_ is set, so that a thread woken here finds the failure. IsRunning() is
    // still true at this point.
    OnEnded();
    thread_id_ = 0;
    running_ = false;
}

void CBaseThread::Suspend()
{
    std::lock_guard lock(mutex_);
    paused_ = true;
}

void CBaseThread::Resume()
{
    std::lock_guard lock(mutex_);
    paused_ = false;
    changed_.notify_all();
}

void CBaseThread::RequestStop()
{
    {
        std::lock_guard lock(mutex_);
        stopping_ = true;
        changed_.notify_all();
    }
    // Outside the lock, so that an override may take locks of its own or call methods that need
    // mutex_.
    Interrupt();
}

void CBaseThread::Stop()
{
    if (!thread_.joinable())
        return;
    RequestStop();
    thread_.join();
}

void CBaseThread::SetPriority(int32_t priority)
{
    priority_ = priority;
    if (int const thread = thread_id_)
        base::SetThreadPriority(thread, priority);
}

bool CBaseThread::ShouldContinue()
{
    std::unique_lock lock(mutex_);
    // A stop outranks a pause: a paused thread wakes up and gets false.
    changed_.wait(lock, [&] { return stopping_ || !paused_; });
    return !stopping_;
}

void CBaseThread::SetProgress(double share)
{
    progress_ = static_cast<int32_t>(std::clamp(share, 0.0, 1.0) * 1'000'000);
}

}
