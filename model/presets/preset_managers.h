#pragma once

#include "model/inst.h"
#include "model/roster.h"
#include "model/synth.h"

/// A schematic's preset managers. After an edit each tells its parameters again, since there may be new ones.
struct PresetManagers : SynthService, Roster<CInst> {
    explicit PresetManagers(CSynth& synth) : synth(synth) {}

    void RefreshAll() const
    {
        const auto busy = synth.Busy();
        ForEach([](CInst& manager) { manager.Refresh(); });
    }

    CSynth& synth;
};
