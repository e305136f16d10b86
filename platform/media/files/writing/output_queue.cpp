#include "output_queue.h"

#include <new>

namespace media::files {

HRESULT OutputQueue::Add(int64_t bytes, Task task)
{
    if (Failed(result_))
        return result_;
    auto run = [this, task = std::move(task)] {
        if (Failed(result_))
            return;
        try {
            if (HRESULT const result = task(); Failed(result))
                Fail(result);
        } catch (const std::bad_alloc&) {
            Fail(E_OUTOFMEMORY);
        }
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
    result_.compare_exchange_strong(none, failure);
}

}
