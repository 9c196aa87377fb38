#pragma once

#include "components/dsp/envelopes/envelope_base.h"

/// Attack, decay, sustain and release in straight lines. A voice reads the durations, in samples, when it is attacked.
/// Output 0 is the level, and output 1 the stage: 1 to 4 in that order, and 5 when it has ended.
class Adsr : public CInstPolyADSRBase {
public:
    void PolyEnvAttack(int id, CSoundProcess& process, int lane) override;
    void PolyEnvRelease(int id, CSoundProcess& process, int lane) override;

protected:
    enum Input { kAttack, kDecay, kSustain, kRelease, kHold, kGate };

    struct Timing {
        int samplesPerUpdate;
        int shortestDuration;
    };

    Adsr(const Placement& placement, Timing timing, std::string_view text);

private:
    Timing m_timing;
};

/// Follows the key of its voice.
class CInstPolyADSRsr : public Adsr {
public:
    explicit CInstPolyADSRsr(const Placement& placement);
};

/// The same for a quarter of the work: it moves on every fourth sample.
class CInstPolyADSR2 : public Adsr {
public:
    explicit CInstPolyADSR2(const Placement& placement);
};

/// Follows its Gate input, or without one the key, and attacks again at each rising edge of Trig.
class CInstPolyADSR2Trig : public Adsr {
public:
    explicit CInstPolyADSR2Trig(const Placement& placement);

private:
    int GetInputOffset(int in) override;
    /// Outside a poly section it keeps the rates that its text declares.
    void InitSound(int id, CSoundProcess& process, int lane) override { CInstDynBase2::InitSound(id, process, lane); }
};

/// The same for "ADSR Ctrl", whose steps come out even and which no other voice can hurry.
std::string AdsrControlText();
