/// Arrays that a stream reads or fills as it passes.
#pragma once

#include "components/dsp/conversions/probes.h"

/// "Float Array to Poly": each voice reads the entry at its index, which wraps at the size of the table.
class CInstGraphToPoly final : public CInstDynBase2 {
public:
    explicit CInstGraphToPoly(const Placement& placement);

private:
    enum { kArray, kIndex };
    static constexpr int kTableSize = 2048;

    void Refresh() override;
    void L2R_Trigger(int id, int in) override { Refresh(); }
    void R2L_SetInOutType(int id, ConnectorType type, int out) override;

    LowArray<float> m_table{kTableSize};
    Low<LowPtr<float>> m_tableAddress{m_table.Ptr()};
};

/// Passes a stream on, and copies it into cells of its own.
class CInstPassingCapture : public CInstDynBase2 {
protected:
    using CInstDynBase2::CInstDynBase2;

    FloatArray m_samples;

private:
    void Refresh() override { L2R_ReLinkAll(NewTriggerId(), 0); }
    void L2R_ReLinkAll(int id, int in) override { In(0).SetInOutType(NewTriggerId(), In(0).GetType()); }
};

/// The first samples of the voice in the first lane. The last cell goes on to take all that follow.
class CInstPolyToGraph final : public CInstPassingCapture {
public:
    explicit CInstPolyToGraph(const Placement& placement);

private:
    enum Input { kSignal, kGet };
    enum Output { kThrough, kArray };
    static constexpr int kLength = 2048;

    void L2R_Trigger(int id, int in) override;
    const FloatArray* R2L_GetFloatArray(int id, int out) override;

    LowArray<float> m_cells{kLength * kLaneCount};
};

/// The superseded "Mono to Graph": the first half of a ring, as it lies in memory.
class CInstMonoToGraph final : public CInstPassingCapture {
public:
    explicit CInstMonoToGraph(const Placement& placement);

private:
    const FloatArray* R2L_GetFloatArray(int id, int out) override;

    CaptureRing m_ring{2048};
};
