#include "instruction_count.h"

#include <atomic>
#include <csignal>
#include <x86intrin.h>

namespace {

constexpr unsigned kTrapFlag = 1 << 8;

std::atomic<int> steps;

} // namespace

int CountInstructions(const std::function<void()>& call)
{
    steps = 0;
    std::signal(SIGTRAP, [](int) { ++steps; });
    __writeeflags(__readeflags() | kTrapFlag);
    call();
    __writeeflags(__readeflags() & ~kTrapFlag);
    return steps;
}
