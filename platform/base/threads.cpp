#include "threads.h"

#include <algorithm>
#include <sched.h>
#include <sys/resource.h>
#include <unistd.h>

namespace base {

PeriodicTimer::PeriodicTimer(std::chrono::milliseconds interval, std::function<void()> tick)
    : thread_([interval, tick = std::move(tick)](std::stop_token stop) {
        std::mutex mutex;
        std::condition_variable_any stopped;
        std::unique_lock lock(mutex);
        for (;;) {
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
    if (thread_.get_id() == std::this_thread::get_id())
        thread_.detach();
}

int CurrentThread()
{
    return gettid();
}

bool SetThreadPriority(int thread, int priority)
{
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
