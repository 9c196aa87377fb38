#pragma once

/// The simplest sources of a signal. A frequency of 1 is half the sample rate.

#include "components/dsp/oscillators/oscillator.h"

/// An oscillator's bare phase, from 0 to 1.
struct CInstDynRamp : Oscillator {
    explicit CInstDynRamp(const Placement& placement);
};

struct CInstDynSine : Oscillator {
    explicit CInstDynSine(const Placement& placement);
};

/// 1 on the first sample of the sound, or of each voice, and then 0.
class CInstDynImpulse final : public CInstDynBase2 {
public:
    explicit CInstDynImpulse(const Placement& placement);

    /// Starts a voice of its own in its poly section, unless the last one still sounds.
    void L2R_Trigger(int id, int in) override;
    void RemoveSoundProcess() override { m_active = false; }

private:
    bool m_active = false;
};
