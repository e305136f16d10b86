#pragma once

#include "platform/com/unknown.h"

#include <condition_variable>
#include <cstdint>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>

namespace media::files {

// Does jobs one after the other on a thread of its own. After a failure the rest is dropped, and every further call
// tells of it.
class JobLine {
public:
    using Job = std::function<HRESULT()>;

    explicit JobLine(int64_t most_waiting_bytes);
    // Drops what has not begun.
    ~JobLine();

    // Waits while the jobs ahead hold too many bytes.
    HRESULT Add(int64_t bytes, Job job);
    // Waits until everything is done.
    HRESULT Finish();
    // Drops what has not begun, and takes nothing more.
    void Abort();

private:
    struct Waiting {
        int64_t bytes;
        Job job;
    };

    void Run();

    int64_t const most_bytes_;
    std::mutex mutex_;
    std::condition_variable changed_;
    std::deque<Waiting> waiting_; // the first is under way
    int64_t bytes_ = 0;
    HRESULT result_ = S_OK;
    bool ending_ = false;
    std::thread thread_;
};

}
