#include "platform/threads/lock.h"
#include "platform/threads/ring.h"
#include "platform/threads/scheduling.h"
#include "platform/threads/timer.h"
#include "platform/threads/ui_thread.h"
#include "support/fixtures.h"

#include <gtest/gtest.h>

#include <thread>

using namespace std::chrono_literals;

TEST(UiThread, RunsPostedCallsInOrder)
{
    std::string heard;
    std::jthread([&] {
        for (const char letter : {'a', 'b', 'c'})
            PostToUiThread([&heard, letter] { heard += IsUiThread() ? letter : '?'; });
    }).join();
    EXPECT_EQ(heard, "");
    RunPendingUiWork();
    EXPECT_EQ(heard, "abc");
}

TEST(Ring, HandsOutEachValueOnceThoughACallComesBackToIt)
{
    Ring<char, 4> ring;
    std::string heard;
    const std::function<void(char)> hear = [&](char letter) {
        heard += letter;
        EXPECT_FALSE(ring.IsEmpty());
        if (heard == "a" && ring.Push('c'))
            ring.Drain(hear);
    };
    ring.Push('a');
    ring.Push('b');
    ring.Drain(hear);
    EXPECT_EQ(heard, "abc");
    EXPECT_TRUE(ring.IsEmpty());
}

TEST(UiThread, AnswersSeveralRingsOnce)
{
    int answers = 0;
    Doorbell bell([&] { ++answers; });
    std::jthread([&] {
        bell.Ring();
        bell.Ring();
    }).join();
    RunPendingUiWork();
    RunPendingUiWork();
    EXPECT_EQ(answers, 1);
}

TEST(Timer, MayBeDestroyedByItsOwnTick)
{
    std::unique_ptr<Timer> timer;
    timer = std::make_unique<Timer>([&] { timer.reset(); });
    timer->Start(1ms);
    EXPECT_TRUE(WaitUntil([&] { return !timer; }));
}

TEST(Timer, FollowsSimulatedTime)
{
    std::string ticks;
    Timer fast([&] { ticks += 'f'; }), once([&] { ticks += 'o'; });
    fast.Start(10ms);
    SimulatedTime time;
    once.StartOnce(25ms);
    time.Advance(9ms);
    EXPECT_EQ(ticks, "");
    time.Advance(51ms);
    EXPECT_EQ(ticks, "ffoffff");
    EXPECT_FALSE(once.IsRunning());
}

TEST(PriorityLoan, LastsAsLongAsTheWaitAndLeavesTheLenderAhead)
{
    const ThreadId borrower = ThisThread();
    std::jthread([borrower] {
        for (const int priority : {0, 1, 10}) {
            Scheduling{priority ? SCHED_FIFO : SCHED_OTHER, priority}.ApplyTo(ThisThread());
            if (Scheduling::OfThisThread().priority != priority)
                GTEST_SKIP() << "This user may not run in real time.";
            {
                const PriorityLoan loan(borrower);
                EXPECT_EQ(sched_getscheduler(borrower) & SCHED_FIFO, priority > 1 ? SCHED_FIFO : 0) << priority;
            }
            EXPECT_EQ(sched_getscheduler(borrower) & SCHED_FIFO, 0) << priority;
        }
    }).join();
}

TEST(RecursiveLock, GivesUpWhenItsPatienceEnds)
{
    RecursiveLock lock;
    const std::scoped_lock held(lock);
    EXPECT_TRUE(std::unique_lock(lock, 1ms).owns_lock());
    std::jthread([&] { EXPECT_FALSE(lock.try_lock_for(2ms)); });
}
