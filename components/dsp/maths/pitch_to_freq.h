#pragma once

#include "engine/streams/stream_component.h"

/// From a MIDI note number, which may have a fraction, to a frequency as a part of half the sample rate. It sums a
/// series around note 57, which is within 0.2 cent from note 24 to 120 and of no use below note 0.
class CInstPitchToFreq : public CInstDynBase2 {
public:
    explicit CInstPitchToFreq(const Placement& placement);

    void Register() override { OnSampleRateChange(); }
    void OnSampleRateChange() override;
};
