#pragma once

#include "platform/base/threads.h"
#include "platform/com/unknown.h"

#include <atomic>
#include <functional>

namespace media::files {

// Runs the tasks that write a file, one after the other, on a thread of its own. After a failure the rest is dropped,
// and every further call returns that failure.
class OutputQueue {
public:
    using Task = std::function<HRESULT()>;

    // Drops what has not begun.
    ~OutputQueue() { Abort(); }

    // Waits while the tasks ahead hold too many bytes.
    HRESULT Add(int64_t bytes, Task task);
    // Waits until everything is done.
    HRESULT Finish();
    // Drops what has not begun, and takes nothing more.
    void Abort() { Fail(E_ABORT); }

private:
    void Fail(HRESULT failure);

    std::atomic<HRESULT> result_ = S_OK; // keeps the first failure
    base::TaskQueue tasks_{1, 64 << 20};
};

}
