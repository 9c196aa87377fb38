#include "components/gui/views/redraw.h"

#include "platform/drawing/region.h"

namespace {

/// Has the listener hear the ticks or not, and answers which. One that has left the schematic hears none.
bool Listen(const CInst& inst, TickListener& listener, bool wanted)
{
    Ticker& ticker = inst.GetSynth().Service<Ticker100>();
    const bool listens = wanted && inst.IsLive();
    if (listens)
        ticker.Join(listener);
    else
        ticker.Leave(listener);
    return listens;
}

} // namespace

// Redraw and Redraw Area

void CInstDrawRedraw::L2R_Trigger(int id, int in)
{
    const int hiRes = InputCount() - 1, doIt = hiRes - 1;
    if (in != doIt)
        return;
    if (In(hiRes).GetBoolean(id))
        DoRedraw();
    else
        RequestRedraw();
}

void CInstDrawRedraw::RequestRedraw()
{
    const CSynth& synth = GetSynth();
    if (synth.IsBusy()) {
        SetPending(false);
    } else if (!synth.IsAutomating()) {
        SetPending(false);
        DoRedraw();
    } else if (!m_pending) {
        SetPending(true);
        OnDeferred();
    }
}

void CInstDrawRedraw::SetPending(bool pending)
{
    if (pending != m_pending)
        m_pending = Listen(*this, *this, pending);
}

void CInstDrawRedraw::OnTick()
{
    SetPending(false);
    if (!GetSynth().IsBusy())
        DoRedraw();
}

void CInstDrawInvalidateArea::Collect()
{
    if (const std::optional<RectF> area = In(kArea).GetArea(NewTriggerId()))
        m_collected = m_collected ? m_collected->United(*area) : *area;
}

void CInstDrawInvalidateArea::DoRedraw()
{
    Collect();
    if (m_collected)
        m_last = std::exchange(m_collected, std::nullopt);
    if (m_last)
        In(kView).InvalidateArea(NewTriggerId(), Region(*m_last));
}

// Redraw Limiter

void CInstRedrawLimiter::L2R_Trigger(int id, int in)
{
    m_deferred = m_holdingBack || GetSynth().IsAutomating();
    // Before the trigger goes out, since it may come round again.
    SetHoldingBack(!GetSynth().IsBusy());
    if (!m_deferred)
        Out(0).SendTrigger(NewTriggerId());
}

void CInstRedrawLimiter::OnTick()
{
    if (std::exchange(m_deferred, false) && !GetSynth().IsBusy())
        Out(0).SendTrigger(NewTriggerId());
    SetHoldingBack(m_deferred);
}

void CInstRedrawLimiter::Unregister()
{
    SetHoldingBack(false);
}

void CInstRedrawLimiter::SetHoldingBack(bool holding)
{
    if (holding != m_holdingBack)
        m_holdingBack = Listen(*this, *this, holding);
}
