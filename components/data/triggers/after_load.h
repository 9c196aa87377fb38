#pragma once

#include "model/inst.h"
#include "model/roster.h"
#include "model/synth.h"

/// Once the schematic is loaded and compiled, tells of what no file can hold. During the load it would be ignored by
/// components that have their values from the file.
class SpeaksAfterLoad : public CInst {
protected:
    using CInst::CInst;

    virtual void Speak() { TriggerOutputs(NewTriggerId()); }
    void Register() override { GetSynth().Service<Waiting>().Add(*this); }
    void Unregister() override { GetSynth().Service<Waiting>().Remove(*this); }

private:
    struct Waiting : SynthService, Roster<SpeaksAfterLoad> {
        explicit Waiting(CSynth&) {}
        void OnLoaded() override
        {
            ForEach([](SpeaksAfterLoad& each) { each.Speak(); });
        }
    };
};

/// "After Load": one trigger.
class CInstAfterLoad : public SpeaksAfterLoad {
public:
    using SpeaksAfterLoad::SpeaksAfterLoad;
};
