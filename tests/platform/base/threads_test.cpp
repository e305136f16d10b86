/*
 * Exercises queues, events, promises, timers and processor masks with real threads. Many checks
 * are simply that a wait comes to an end: a lost signal or a blocked writer would hang the test.
 * Objects shared with a thread are declared before it, so that they outlive it.
 */
#include "platform/base/clock.h"
#include "platform/base/threads.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <latch>
#include <memory>

namespace base {

using namespace std::chrono_literals;

TEST(Threads, AQueueHandsOverInOrderAndLetsGoWhenClosed)
{
    // With room for two numbers the writer soon blocks in Push, and Close has to wake it.
    BlockingQueue<int> queue(2);
    std::jthread writer([&] {
        for (int i = 0; queue.Push(i); i++) { }
    });
    for (int i = 0; i < 1000; i++)
        ASSERT_EQ(queue.Pop(), i);
    queue.Close();
    writer.join();
    // Numbers still queued come out after closing; only then is Pop empty. A queued 0 would not
    // end the loop, as the optional is tested and not the number.
    while (queue.Pop()) { }
    EXPECT_FALSE(queue.Push(1));
}

TEST(Threads, ATaskQueueRunsEverythingWithinItsCapacity)
{
    for (unsigned const threads : {1u, 4u}) {
        std::vector<int> done;
        std::atomic<int> finished = 0;
        std::mutex mutex;
        {
            // The end of this block waits for the remaining tasks, so done can be read afterwards
            // without the lock.
            TaskQueue queue(threads, 2);
            for (int i = 0; i < 1000; i++) {
                queue.Add([&, i] {
                    std::lock_guard lock(mutex);
                    done.push_back(i);
                    finished++;
                });
                // Add waits for room, so no more than two tasks are unfinished when it returns.
                EXPECT_LE(i + 1 - finished, 2);
                if (i == 500) {
                    queue.WaitUntilIdle();
                    EXPECT_EQ(done.size(), 501);
                }
            }
            // A task heavier than the whole capacity must still run. It takes no lock and so
            // relies on running alone.
            queue.Add([&] { done.push_back(1000); }, 100);
        }
        EXPECT_EQ(done.size(), 1001);
        EXPECT_TRUE(threads > 1 || std::ranges::is_sorted(done));
    }
}

TEST(Threads, WhatAThreadThrowsReachesTheOneWhoWaitsForIt)
{
    {
        TaskQueue tasks(1, 2);
        // Nobody asks this future for its result, so its exception must neither stop the queue nor
        // surface elsewhere.
        std::future<void> const dropped = tasks.Add([] { throw std::bad_alloc(); });
        EXPECT_THROW(tasks.Add([] { throw std::bad_alloc(); }).get(), std::bad_alloc);
        EXPECT_NO_THROW(tasks.Add([] { }).get());
        tasks.WaitUntilIdle();
    }

    BlockingQueue<int> queue;
    queue.Push(1);
    // What was queued before the error is delivered first. The error then comes with each Pop, and
    // a second Close does not erase it.
    queue.Close(std::make_exception_ptr(std::bad_alloc()));
    EXPECT_EQ(queue.Pop(), 1);
    EXPECT_THROW(queue.Pop(), std::bad_alloc);
    queue.Close();
    EXPECT_THROW(queue.Pop(), std::bad_alloc);
}

TEST(Threads, AnEventThatWasSetBeforeIsNotLost)
{
    Event asked, answered;
    std::jthread other([&] {
        for (int i = 0; i < 1000; i++) {
            asked.Wait();
            answered.Set();
        }
    });
    for (int i = 0; i < 1000; i++) {
        // The other side may not be waiting yet. If such a signal were lost, both threads would
        // wait for ever.
        asked.Set();
        answered.Wait();
    }
}

TEST(Threads, APromiseKeepsItsFirstValue)
{
    Promise<bool> promise;
    std::jthread other([&] {
        promise.Set(true);
        promise.Set(false);
    });
    EXPECT_TRUE(promise.Wait());
    // After the join the second Set has certainly been made, so the next check shows that it
    // changed nothing.
    other.join();
    EXPECT_TRUE(promise.Wait());
}

TEST(Threads, ATimerStopsAtOnce)
{
    std::latch three(3);
    std::atomic<int> left = 3;
    Stopwatch const watch;
    {
        PeriodicTimer const timer(1ms, [&] {
            // A latch must not be counted below zero, so calls after the third leave it alone.
            if (left-- > 0)
                three.count_down();
        });
        three.wait();
        // Its end must interrupt the wait of an hour instead of sitting it out.
        PeriodicTimer const slow(1h, [] { ADD_FAILURE(); });
    }
    EXPECT_LT(watch.Seconds(), 60);

    // A timer may be ended by its own call.
    std::latch ended(1);
    std::latch made(1);
    std::unique_ptr<PeriodicTimer> timer;
    timer = std::make_unique<PeriodicTimer>(1ms, [&] {
        // The call may come before the new timer has been assigned; resetting the pointer then
        // would race with the assignment.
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
    // This keeps only the lowest set bit: 1100 in binary becomes 0100.
    uint64_t const lowest = all & -all;
    ASSERT_NE(lowest, 0u);
    // The limits are set in a thread of its own, so they vanish with it. The processors of the
    // process must not shrink with them.
    std::jthread([&] {
        EXPECT_TRUE(SetProcessors(CurrentThread(), lowest));
        EXPECT_TRUE(SetThreadPriority(CurrentThread(), -1));
        EXPECT_EQ(ProcessorsOfProcess(), all);
        EXPECT_FALSE(SetProcessors(CurrentThread(), 0));
    }).join();
}

}
