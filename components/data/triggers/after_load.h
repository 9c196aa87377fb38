#pragma once

#include "model/inst.h"
#include "model/roster.h"
#include "model/synth.h"

/// Speaks up when the schematic is all there and compiled, of what no file can know. While it loads, nobody who has his
/// value from the file would listen.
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
