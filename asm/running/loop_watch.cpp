#include "asm/running/loop_watch.h"

#include "platform/threads/scheduling.h"

#include <cstring>
#include <functional>

using namespace std::chrono_literals;

namespace {

std::chrono::nanoseconds patience = 2s;

/// Where RealtimeKit grants the priority, the kernel ends a program of which such a thread works for 200 ms on end.
constexpr std::chrono::nanoseconds kRealTimePatience = 100ms;

} // namespace

ScopedValue<std::chrono::nanoseconds> WithPatience(std::chrono::nanoseconds wanted)
{
    return {patience, wanted};
}

LoopNumber NumberOfLoop(const uint8_t* end)
{
    int32_t distance = 0;
    std::memcpy(&distance, end - sizeof distance, sizeof distance);
    const std::string_view loop = AsText({end + distance, end});
    return std::hash<std::string_view>()(loop) | 1;
}

/// For entry_stub.S, which has zeros in the first member when a sample begins.
struct LatestLoop {
    const uint8_t* jumpBack;
    /// In the thread's own time, to which neither a busy machine nor a debugger adds.
    std::chrono::nanoseconds deadline;
};

/// Code that gets on comes to jumps that lie further and further on, and has its time anew at each.
extern "C" LoopNumber FindEndlessLoop(const uint8_t* jumpBack, LatestLoop& latest) noexcept
{
    constexpr size_t kJumpBytes = 6;
    const std::chrono::nanoseconds now = TimeOfThisThread();
    if (jumpBack > latest.jumpBack)
        latest = {jumpBack, now + (Scheduling::OfThisThread().IsRealTime() ? kRealTimePatience : patience)};
    return now < latest.deadline ? 0 : NumberOfLoop(jumpBack + kJumpBytes);
}
