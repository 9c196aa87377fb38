#pragma once

#include "model/inst.h"
#include "model/roster.h"
#include "model/synth_service.h"

/// The components that have hold of the mouse in one schematic.
class MouseHolders : public SynthService {
public:
    explicit MouseHolders(CSynth&) {}

    /// The one that took the mouse last, until anybody lets go of it.
    CInst* GetCaptureOwner() const { return m_captureOwner.Get(); }
    void SetCaptureOwner(CInst* owner) { m_captureOwner = owner; }

    /// Those in the middle of a drag. Each has its Mouse input first.
    Roster<CInst>& Dragging() { return m_dragging; }
    /// Hands the release to those that it didn't reach, because the links to them were cut during the drag.
    void EndDrags(CMouseMsg release);

private:
    WeakRef<CInst> m_captureOwner;
    Roster<CInst> m_dragging;
};
