#pragma once

/// A delay gives its output in stage 2 and takes its input in stage 3, so a feedback loop through one is well defined.
/// What reads it in stage 1 sees it a sample later.

#include "components/dsp/typed_inputs.h"

/// A mono delay line. A new length empties it.
class CInstDynDelay final : public TypedInputs, SoundMemory {
public:
    explicit CInstDynDelay(const Placement& placement);

    void Refresh() override;
    void L2R_Trigger(int id, int in) override;

private:
    enum Input { kSignal, kLength };
    static constexpr int kRingSize = 1 << 18;
    static constexpr int kDefaultLength = 40'000;

    void AllocateExtra(DataLayout& layout) override;
    void Empty() override;

    // The code's; touched here only under the engine lock.
    LowArray<float> m_ring{kRingSize};
    Low<int32_t> m_position;
    Low<int32_t> m_length{kDefaultLength};
};

struct CInstDynDelaySample : CInstDynBase2 {
    explicit CInstDynDelaySample(const Placement& placement);
};

/// Passes its input on as it is, whatever the other two say.
struct CInstStreamDelay : CInstDynBase2 {
    explicit CInstStreamDelay(const Placement& placement);
};
