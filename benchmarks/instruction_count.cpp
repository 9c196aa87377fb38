#include "instruction_count.h"

#include <atomic>
#include <csignal>
#include <stdexcept>
#include <sys/wait.h>
#include <unistd.h>
#include <x86intrin.h>

namespace {

constexpr unsigned kTrapFlag = 1 << 8;

std::atomic<int> steps;

int StepThrough(const std::function<void()>& call)
{
    std::signal(SIGTRAP, [](int) { ++steps; });
    __writeeflags(__readeflags() | kTrapFlag);
    call();
    __writeeflags(__readeflags() & ~kTrapFlag);
    return steps;
}

} // namespace

// In a process of its own: under QEMU, a program that has had other threads is not the same after a signal handler.
int CountInstructions(const std::function<void()>& call)
{
    int ends[2];
    if (pipe(ends) != 0)
        throw std::runtime_error("No pipe to count instructions through");

    int count = 0;
    const pid_t child = fork();
    if (child == 0) {
        count = StepThrough(call);
        _exit(write(ends[1], &count, sizeof count) < 0);
    }
    close(ends[1]);
    const bool counted = read(ends[0], &count, sizeof count) == sizeof count;
    close(ends[0]);
    if (!counted)
        throw std::runtime_error("The instructions could not be counted");
    waitpid(child, nullptr, 0);
    return count;
}
