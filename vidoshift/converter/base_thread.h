#pragma once

#include "vidoshift/converter/output/errors.h"

#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <mutex>
#include <thread>

namespace vidoshift {

// A thread that can be paused and reports its progress. It runs once. Derived classes call Stop in their destructor, so
// that the thread has ended before their members are destroyed.
class CBaseThread {
public:
    // Processors the thread may run on, bit 0 the first; 0 for all that the process has.
    explicit CBaseThread(uint64_t affinity_mask);
    CBaseThread(const CBaseThread&) = delete;
    virtual ~CBaseThread() { Stop(); }

    // Priorities run from -2 to 2. False, and nothing new, when the thread was started already or cannot be made. One
    // that was suspended before waits at its start.
    bool Start(int32_t priority);
    virtual void Suspend();
    virtual void Resume();
    // Asks the thread to end and does not wait for it.
    void RequestStop();
    // Returns when the thread has ended.
    void Stop();
    virtual void SetPriority(int32_t priority);

    // Called by the thread itself: waits while it is paused; false after RequestStop.
    bool ShouldContinue();

    bool IsRunning() const { return running_; }
    // In millionths.
    virtual int32_t Progress() const { return progress_; }
    UniversalConverter::ConversionError Error() const { return error_; }

protected:
    virtual void Run() = 0;
    // Called by RequestStop; wakes up a Run that waits for something else.
    virtual void Interrupt() { }
    // Called on the thread after Run, also when it threw; wakes up the threads that wait for this one.
    virtual void OnEnded() { }

    void SetProgress(double share);
    void SetError(UniversalConverter::ConversionError error) { error_ = error; }
    int32_t Priority() const { return priority_; }
    uint64_t AffinityMask() const { return affinity_mask_; }

private:
    void ThreadProc();

    uint64_t const affinity_mask_;
    std::thread thread_;
    std::atomic<int> thread_id_ = 0;
    std::atomic<bool> running_ = false;
    std::atomic<int32_t> progress_ = 0;
    std::atomic<UniversalConverter::ConversionError> error_ = UniversalConverter::ConversionError();
    std::atomic<int32_t> priority_ = 0;

    std::mutex mutex_;
    std::condition_variable changed_;
    bool stopping_ = false;
    bool paused_ = false;
};

}
