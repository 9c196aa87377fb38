#pragma once

#include "components/dsp/frames/frame_base.h"
#include "components/dsp/typed_inputs.h"

struct CInstPolyToFrame : TypedInputs {
    explicit CInstPolyToFrame(const Placement& placement);
};

struct CInstFrameToPoly : FrameReader {
    explicit CInstFrameToPoly(const Placement& placement);
};

/// A frequency of 1 is the whole sample rate, and a phase of 1 a whole cycle.
class CInstFrameSine : public CInstFrameBase {
public:
    using CInstFrameBase::CInstFrameBase;

protected:
    void Oscillate(int lane) noexcept;

private:
    enum Input { kFrequency, kPhase };

    void ProcessFrame() noexcept override;
};

/// For all its name a sine too, and of the first lane only.
class CInstFrameTriangle final : public CInstFrameSine {
public:
    using CInstFrameSine::CInstFrameSine;

private:
    void ProcessFrame() noexcept override { Oscillate(0); }
};
