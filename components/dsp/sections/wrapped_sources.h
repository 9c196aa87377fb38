#pragma once

/// Components that put code of their own before and behind the first stage of their sources. A source that was already
/// compiled for another consumer stays outside.

#include "components/dsp/typed_inputs.h"

/// Runs its sources twice for each sample, and passes the second result on.
class CInstOSdown final : public CInstDynBase2 {
public:
    using CInstDynBase2::CInstDynBase2;

private:
    void CompileStage(int id, int stage, CodeBuffer& code) override;
};

/// Measures what its sources cost for one sample of one sound process: each trigger takes the latest reading into a
/// running mean.
class CInstClockCycles final : public TypedInputs {
public:
    using TypedInputs::TypedInputs;

    void L2R_Trigger(int id, int in) override;
    int R2L_GetInt(int id, int out) override;
    int R2L_GetOffset(int out) override { return In(kSignal).GetOffset(); }

private:
    enum Input { kSignal, kUpdate };
    enum Output { kThrough, kCycles, kDone };

    struct Stamps {
        uint32_t start, end; ///< the low halves
    };

    std::string GetOutputVariable(int out) const override { return {}; }
    void CompileStage(int id, int stage, CodeBuffer& code) override;

    static constexpr int kPhases = 4; ///< some components do a part of their work on every fourth sample
    LowArray<Stamps> m_stamps{kPhases};
    std::array<int32_t, 40> m_readings{};
    size_t m_readingsTaken = 0;
};
