#pragma once

#include "engine/streams/stream_component.h"

/// Counts how often its code has run, in memory of its own: every sound process adds to the same count, and a compile
/// doesn't reset it. A float stops counting at 16,777,216.
class CInstMonoCounter final : public CInstDynBase2 {
public:
    explicit CInstMonoCounter(const Placement& placement);

    void L2R_Trigger(int id, int in) override;

private:
    using Lanes = std::array<float, kLaneCount>;

    Low<Lanes> m_increment{{1, 1, 1, 1}};
    Low<Lanes> m_count;
};
