// The sanitizers are told of each change of stacks. This file is built without them: its calls don't return in order.

#include "platform/threads/fiber.h"

#include "platform/scope.h"
#include "platform/threads/stack.h"

#include <QThread>
#include <boost/context/fiber.hpp>
#include <boost/context/protected_fixedsize_stack.hpp>
#include <sanitizer/common_interface_defs.h>
#include <sanitizer/tsan_interface.h>

// Null in a program that has no such sanitizer.
#pragma weak __sanitizer_start_switch_fiber
#pragma weak __sanitizer_finish_switch_fiber
#pragma weak __tsan_create_fiber
#pragma weak __tsan_destroy_fiber
#pragma weak __tsan_get_current_fiber
#pragma weak __tsan_switch_to_fiber

namespace context = boost::context;

namespace {

/// As much as a thread usually has. Only what is touched costs memory.
size_t StackSize()
{
    return LargestStack() / 2;
}

/// The fiber or its resumer, while the other one runs.
struct Waiting {
    context::fiber place;
    const void* stackBottom = nullptr;
    size_t stackSize = 0;
    void* tsanFiber = nullptr;

    /// Without `fakeStack` the stack that is left is left for good.
    void AnnounceTurn(void** fakeStack) const
    {
        if (__sanitizer_start_switch_fiber)
            __sanitizer_start_switch_fiber(fakeStack, stackBottom, stackSize);
        if (__tsan_switch_to_fiber)
            __tsan_switch_to_fiber(tsanFiber, 0);
    }

    void NoteTurnOver(context::fiber&& stoppedAt, void* fakeStack)
    {
        place = std::move(stoppedAt);
        if (__sanitizer_finish_switch_fiber)
            __sanitizer_finish_switch_fiber(fakeStack, &stackBottom, &stackSize);
    }

    void TakeTurn()
    {
        void* fakeStack = nullptr;
        AnnounceTurn(&fakeStack);
        context::fiber stoppedAt = std::move(place).resume();
        NoteTurnOver(std::move(stoppedAt), fakeStack);
    }
};

int EventLoopLevel()
{
    return QThread::currentThread()->loopLevel();
}

} // namespace

struct Fiber::State {
    std::function<void()> work;
    Waiting fiber, resumer;
    uintptr_t middleOfStack = 0;
    int eventLoopLevel = 0;

    static inline thread_local const State* running = nullptr;

    context::fiber Run(context::fiber&& firstResumer)
    {
        resumer.NoteTurnOver(std::move(firstResumer), nullptr);
        work();
        resumer.AnnounceTurn(nullptr);
        return std::move(resumer.place);
    }
};

Fiber::Fiber(std::function<void()> work) : m_state(new State{std::move(work)})
{
    context::protected_fixedsize_stack allocator(StackSize());
    const context::stack_context stack = allocator.allocate();
    m_state->middleOfStack = reinterpret_cast<uintptr_t>(stack.sp) - stack.size / 2;
    m_state->fiber = {
        .place = {std::allocator_arg, context::preallocated(stack.sp, stack.size, stack), std::move(allocator),
                  [state = m_state.get()](context::fiber&& resumer) { return state->Run(std::move(resumer)); }},
        .stackBottom = static_cast<char*>(stack.sp) - stack.size,
        .stackSize = stack.size,
        .tsanFiber = __tsan_create_fiber ? __tsan_create_fiber(0) : nullptr};
}

Fiber::~Fiber()
{
    if (__tsan_destroy_fiber)
        __tsan_destroy_fiber(m_state->fiber.tsanFiber);
}

bool Fiber::Resume()
{
    const ScopedValue running(State::running, m_state.get());
    const ScopedValue middle(MiddleOfStack(), m_state->middleOfStack);
    m_state->eventLoopLevel = EventLoopLevel();
    m_state->resumer.tsanFiber = __tsan_get_current_fiber ? __tsan_get_current_fiber() : nullptr;
    m_state->fiber.TakeTurn();
    return !m_state->fiber.place;
}

bool Fiber::IsCalling() const
{
    return State::running == m_state.get() && EventLoopLevel() == m_state->eventLoopLevel;
}

void Fiber::Pause()
{
    m_state->resumer.TakeTurn();
}

void Fiber::Exhaust()
{
    m_state->middleOfStack += StackSize();
}
