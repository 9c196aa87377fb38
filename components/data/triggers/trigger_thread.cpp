#include "components/data/triggers/trigger_thread.h"

#include "model/synth.h"
#include "model/wiring/link.h"
#include "platform/threads/fiber.h"
#include "platform/threads/timer.h"

#include <list>
#include <thread>

using std::chrono::milliseconds;

namespace {

/// The triggers of a schematic that wait to begin, or sleep.
class TriggerThreads : public SynthService {
public:
    explicit TriggerThreads(CSynth& synth) : m_synth(synth) {}

    /// False when there are too many already, or the caller is one of too many.
    bool Start(CInst& source)
    {
        const bool isFull = m_threads.size() >= kMostThreads;
        if (isFull) // or a loop in which each starts two would never die out
            for (Thread& thread : m_threads)
                thread.mayStartOthers = false;
        const auto caller = FindCaller();
        if (isFull || m_synth.IsClosing() || (caller != m_threads.end() && !caller->mayStartOthers))
            return false;
        m_threads.emplace_back(*this, source);
        if (!m_starter.IsRunning())
            m_starter.StartOnce({});
        return true;
    }

    /// False when the caller is none of them, and has not slept.
    bool Sleep(milliseconds time)
    {
        const auto caller = FindCaller();
        // A change of much at once, as by a preset, must not be seen half done.
        if (caller == m_threads.end() || m_synth.IsBusy())
            return false;
        if (m_synth.IsClosing())
            return true;
        Journey::Pause pause;
        pause.EndHandWork(); // from now on it is the clock's
        caller->alarm.StartOnce(time);
        caller->fiber->Pause();
        return true;
    }

private:
    static constexpr size_t kMostThreads = 1024;
    static constexpr ptrdiff_t kMostBegunInOneTurn = 32; ///< of the event loop, so that the window has its turns too

    struct Thread {
        Thread(TriggerThreads& all, CInst& source) : source(&source), alarm([&all, this] { all.Wake(*this); }) {}
        bool IsWaiting() const { return !fiber; }
        bool IsCalling() const { return fiber && fiber->IsCalling(); }

        WeakRef<CInst> source;
        Timer alarm;                ///< ends its sleep
        std::optional<Fiber> fiber; ///< once it has begun
        bool mayStartOthers = true;
    };

    std::list<Thread>::iterator FindCaller() { return std::ranges::find_if(m_threads, &Thread::IsCalling); }

    void Wake(Thread& thread)
    {
        const ScopedValue<Journey> itsOwn(Journey::current, {});
        if (!thread.fiber || thread.fiber->Resume())
            m_threads.remove_if([&](const Thread& other) { return &other == &thread; });
    }

    void BeginSome()
    {
        const ptrdiff_t waiting = std::ranges::count_if(m_threads, &Thread::IsWaiting);
        if (waiting > 1) // now, since the first may stay in a dialog
            m_starter.StartOnce({});
        for (ptrdiff_t left = std::min(waiting, kMostBegunInOneTurn); left > 0; --left) {
            const auto next = std::ranges::find_if(m_threads, &Thread::IsWaiting);
            if (next == m_threads.end())
                return;
            if (CInst* const source = next->source.Get())
                next->fiber.emplace([source] { source->Out(0).SendTrigger(source->NewTriggerId()); });
            Wake(*next);
        }
    }

    /// The sleepers stand within components, and must get out while those are there.
    void OnClosing() override
    {
        m_threads.remove_if(std::mem_fn(&Thread::IsWaiting));
        while (!m_threads.empty()) {
            m_threads.front().fiber->Exhaust();
            Wake(m_threads.front());
        }
    }

    CSynth& m_synth;
    std::list<Thread> m_threads;
    Timer m_starter{[this] { BeginSome(); }};
};

} // namespace

void CInstTriggerThread::L2R_Trigger(int id, int)
{
    if (!GetSynth().Service<TriggerThreads>().Start(*this))
        CLink::FreezeThoseThatPushed(In(0).Links(), id);
}

void CInstSleep::L2R_Trigger(int id, int in)
{
    if (in != kTrigger)
        return;
    const milliseconds time(std::max(In(kTime).GetInt(NewTriggerId()), 0));
    if (!GetSynth().Service<TriggerThreads>().Sleep(time))
        std::this_thread::sleep_for(time);
    Out(0).SendTrigger(id);
}
