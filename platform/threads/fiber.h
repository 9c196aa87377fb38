#pragma once

#include <functional>
#include <memory>

/// Work with a stack of its own, which can stop halfway and go on later. It takes turns with the caller that resumes
/// it, on the same thread, so the two need no lock.
class Fiber {
public:
    /// Nothing runs before the first Resume. Throws std::bad_alloc.
    explicit Fiber(std::function<void()> work);
    /// Not while it is paused: what stands on its stack would never be destroyed.
    ~Fiber();

    /// Returns when the work pauses or ends, and answers whether it has ended.
    bool Resume();

    /// Whether the caller is its work. An event that is handled while the work shows a dialog is not.
    bool IsCalling() const;
    /// For the work.
    void Pause();

    /// From its next turn on its stack counts as used up, so whatever follows links gives up and returns.
    void Exhaust();

private:
    struct State;
    std::unique_ptr<State> m_state;
};
