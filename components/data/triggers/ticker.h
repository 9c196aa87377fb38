#pragma once

#include "model/roster.h"
#include "model/synth_service.h"
#include "platform/threads/timer.h"

class CSynth;

class TickListener {
public:
    virtual void OnTick() = 0;

protected:
    ~TickListener() = default;
};

/// One timer for all components of a schematic that want the same rate. It runs only while there is one, so an idle
/// panel costs nothing.
class Ticker : public SynthService {
public:
    void Join(TickListener& listener);
    void Leave(const TickListener& listener);

protected:
    Ticker(CSynth& synth, std::chrono::milliseconds period) : m_synth(synth), m_period(period) {}

private:
    void Tick();

    CSynth& m_synth;
    std::chrono::milliseconds m_period;
    Roster<TickListener> m_listeners;
    Timer m_timer{[this] { Tick(); }};
};

template <int kHertz>
struct TickerAt : Ticker {
    static constexpr std::chrono::milliseconds kPeriod{1000 / kHertz};
    explicit TickerAt(CSynth& synth) : Ticker(synth, kPeriod) {}
};

/// The rate at which panels are redrawn.
using Ticker100 = TickerAt<100>;
