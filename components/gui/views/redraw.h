/// Asking for a panel to be painted again.
///
/// A user's drag is painted at once. MIDI and automation can change a value a thousand times a second, so what they
/// cause waits for the next of a hundred ticks.
#pragma once

#include "components/data/triggers/ticker.h"
#include "components/gui/view_chain.h"
#include "model/synth.h"

/// Its last two inputs are DoIt and HiRes, which has it never wait.
class CInstDrawRedraw : public CInstDrawBase, TickListener {
public:
    using CInstDrawBase::CInstDrawBase;

    void L2R_Trigger(int id, int in) override;
    void Unregister() override { SetPending(false); }

protected:
    virtual void DoRedraw() = 0;
    /// The redraw has been put off until the next tick.
    virtual void OnDeferred() {}

private:
    void RequestRedraw();
    void SetPending(bool pending);
    void OnTick() override;

    bool m_pending = false;
};

/// "Redraw": the whole view.
class CInstDrawInvalidate : public CInstDrawRedraw {
public:
    using CInstDrawRedraw::CInstDrawRedraw;

private:
    void DoRedraw() override { In(kView).Invalidate(NewTriggerId()); }
};

/// "Redraw Area". A redraw that was put off covers the area as it was then, too.
class CInstDrawInvalidateArea : public CInstDrawRedraw {
public:
    using CInstDrawRedraw::CInstDrawRedraw;

private:
    enum { kArea = 1 };

    void DoRedraw() override;
    void OnDeferred() override { Collect(); }
    void Collect();

    std::optional<RectF> m_collected;
    std::optional<RectF> m_last; ///< stands in when the input has no area
};

/// "Redraw Limiter": the first trigger after a tick passes at once, and all that follow become one at the next.
class CInstRedrawLimiter : public CInst, TickListener {
public:
    using CInst::CInst;

private:
    void L2R_Trigger(int id, int in) override;
    void Unregister() override;
    void OnTick() override;
    void SetHoldingBack(bool holding);

    bool m_holdingBack = false;
    bool m_deferred = false;
};

/// "Suspend Redraws": whether they are suspended.
class CInstSuspendRedraws : public CInst {
public:
    using CInst::CInst;

private:
    bool R2L_GetBoolean(int id, int out) override { return GetSynth().IsBusy(); }
};
