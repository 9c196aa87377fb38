#include "components/data/triggers/ticker.h"

#include "model/synth.h"

void Ticker::Join(TickListener& listener)
{
    m_listeners.Add(listener);
    if (!m_timer.IsRunning())
        m_timer.Start(m_period);
}

void Ticker::Leave(const TickListener& listener)
{
    m_listeners.Remove(listener);
}

void Ticker::Tick()
{
    // It stops a tick late, so that components that keep leaving and joining again meet a steady beat.
    if (m_listeners.IsEmpty())
        m_timer.Stop();
    else if (!m_synth.IsLoading())
        m_listeners.ForEach([](TickListener& listener) { listener.OnTick(); });
}
