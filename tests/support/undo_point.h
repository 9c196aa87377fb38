#pragma once

#include "editor/undo/snapshot.h"
#include "model/synth.h"
#include "model/wireless/matching.h"

/// A schematic as it is now, for undo to bring back.
class UndoPoint {
public:
    explicit UndoPoint(CSynth& synth) : m_synth(synth) { BringUpToDate(m_snapshot, synth.Root()); }

    void Return() const
    {
        Restore(m_synth.Root(), m_snapshot, {[this] { RelinkAllWireless(m_synth); }, [this] { m_synth.Compile(); }});
    }

private:
    CSynth& m_synth;
    Snapshot m_snapshot;
};
