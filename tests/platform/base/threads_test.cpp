#include "platform/base/clock.h"
#include "platform/base/threads.h"

#include <gtest/gtest.h>
#include <latch>
#include <memory>

namespace base {

using namespace std::chrono_literals;

TEST(Threads, AQueueHandsOverInOrderAndLetsGoWhenClosed)
{
    BlockingQueue<int> queue(2);
    std::jthread writer([&] {
        for (int i = 0; queue.Push(i); i++) { }
    });
    for (int i = 0; i < 1000; i++)
        ASSERT_EQ(queue.Pop(), i);
    queue.Close();
    writer.join();
    while (queue.Pop()) { }
    EXPECT_FALSE(queue.Push(1));
}

TEST(Threads, ATimerStopsAtOnce)
{
    std::latch three(3);
    std::atomic<int> left = 3;
    Stopwatch const watch;
    {
        PeriodicTimer const timer(1ms, [&] {
            if (left-- > 0)
                three.count_down();
        });
        three.wait();
        PeriodicTimer const slow(1h, [] { ADD_FAILURE(); });
    }
    EXPECT_LT(watch.Seconds(), 60);

    // A timer may be ended by its own call.
    std::latch ended(1);
    std::latch made(1);
    std::unique_ptr<PeriodicTimer> timer;
    timer = std::make_unique<PeriodicTimer>(1ms, [&] {
        made.wait();
        timer.reset();
        ended.count_down();
    });
    made.count_down();
    ended.wait();
}

TEST(Threads, KeepToTheirProcessors)
{
    uint64_t const all = ProcessorsOfProcess();
    uint64_t const lowest = all & -all;
    ASSERT_NE(lowest, 0u);
    std::jthread([&] {
        EXPECT_TRUE(SetProcessors(CurrentThread(), lowest));
        EXPECT_TRUE(SetThreadPriority(CurrentThread(), -1));
        EXPECT_EQ(ProcessorsOfProcess(), all);
        EXPECT_FALSE(SetProcessors(CurrentThread(), 0));
    }).join();
}

}
