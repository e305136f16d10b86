/*
 * Wraps each task in a check of the shared result, so that a failure or an Abort also stops tasks
 * already queued.
 */
#include "output_queue.h"

#include "platform/com/results.h"

namespace media::files {

HRESULT OutputQueue::Add(int64_t bytes, Task task)
{
    if (Failed(result_))
        return result_;
    auto run = [this, task = std::move(task)] {
        if (Failed(result_))
            return;
        if (HRESULT const result = com::Guarded(task); Failed(result))
            Fail(result);
    };
    tasks_.Add(std::move(run), bytes);
    return result_;
}

HRESULT OutputQueue::Finish()
{
    tasks_.WaitUntilIdle();
    return result_;
}

void OutputQueue::Fail(HRESULT failure)
{
    HRESULT none = S_OK;
    // Takes effect only while the result is still S_OK, so later failures cannot replace the
    // first.
    result_.compare_exchange_strong(none, failure);
}

}
