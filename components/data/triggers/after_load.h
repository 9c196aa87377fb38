#pragma once

#include "model/inst.h"
#include "model/roster.h"
#include "model/synth.h"

/// "After Load": one trigger, when the schematic is all there and compiled.
class CInstAfterLoad : public CInst {
public:
    using CInst::CInst;

private:
    struct Waiting : SynthService, Roster<CInst> {
        explicit Waiting(CSynth&) {}

        void OnLoaded() override
        {
            ForEach([](CInst& inst) { inst.Out(0).SendTrigger(inst.NewTriggerId()); });
        }
    };

    void Register() override { GetSynth().Service<Waiting>().Add(*this); }
    void Unregister() override { GetSynth().Service<Waiting>().Remove(*this); }
};
