#pragma once

#include "model/inst.h"
#include "model/roster.h"
#include "model/synth_service.h"

/// A schematic's preset managers. After an edit each tells its parameters again, since there may be new ones.
struct PresetManagers : SynthService, Roster<CInst> {
    explicit PresetManagers(CSynth&) {}

    void RefreshAll() const
    {
        ForEach([](CInst& manager) { manager.SafeRefresh(); });
    }
};
