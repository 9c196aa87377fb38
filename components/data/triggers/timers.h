/// Triggers that come with time.
#pragma once

#include "components/data/triggers/ticker.h"
#include "model/inst.h"
#include "model/synth.h"

/// "Timer": from Start to Stop, a trigger after each duration.
class CInstCustomTimer : public CInst {
public:
    using CInst::CInst;

private:
    enum { kDuration, kStart, kStop };

    void L2R_Trigger(int id, int in) override
    {
        m_timer.Stop();
        if (in == kStop)
            m_started = false;
        else if (in == kStart || m_started)
            Start(std::chrono::milliseconds(In(kDuration).GetInt(id)));
    }

    void Start(std::chrono::milliseconds duration)
    {
        if (duration.count() <= 0 || !IsLive())
            return;
        m_started = true;
        m_timer.Start(std::max(duration, Ticker100::kPeriod)); // any faster would leave no time for the user
    }

    bool CanRelink(int in) const override { return false; }
    void Unregister() override { m_timer.Stop(); }

    Timer m_timer{[this] { Out(0).SendTrigger(NewTriggerId()); }};
    bool m_started = false;
};

/// A trigger at every tick of a shared timer.
template <class Rate>
class CInstTicker : public CInst, TickListener {
public:
    using CInst::CInst;

private:
    void Register() override { GetSynth().template Service<Rate>().Join(*this); }
    void Unregister() override { GetSynth().template Service<Rate>().Leave(*this); }
    void OnTick() override { Out(0).SendTrigger(NewTriggerId()); }
};

// clang-format off
struct CInstTicker100 : CInstTicker<Ticker100>    { using CInstTicker::CInstTicker; };
struct CInstTicker40  : CInstTicker<TickerAt<40>> { using CInstTicker::CInstTicker; };
struct CInstWTimer    : CInstTicker<TickerAt<25>> { using CInstTicker::CInstTicker; };
// clang-format on
