#pragma once

#include "engine/streams/stream_component.h"

#include <atomic>

/// Brings a mono stream back into the world of events. Nothing downstream asks for its code, so the engine compiles it
/// as a sink of its own; the code writes straight into the component's cells.
class CInstStreamProbe : public CInstDynBase2 {
public:
    using CInstDynBase2::CInstDynBase2;

    void Register() override;
    void Unregister() override;
    void Refresh() override { L2R_ReLinkAll(NewTriggerId(), 0); }
    void L2R_ReLink(int id, int in) override;
    void L2R_ReLinkAll(int id, int in) override;
};

/// Sends the latest sample when it is triggered, if that is a new value.
class CInstMonoToFloat final : public CInstStreamProbe {
public:
    explicit CInstMonoToFloat(const Placement& placement);

    void L2R_Trigger(int id, int in) override;
    float R2L_GetFloat(int id, int out) override { return m_sent; }

private:
    Low<std::atomic<float>> m_sampled;
    float m_sent = 0;
};

/// Cells that code fills round and round. They are the code's: touch them only under the engine lock.
struct CaptureRing {
    static constexpr int kUsualLength = 1024;

    /// A power of two.
    explicit CaptureRing(int capacity) : cells(capacity) {}
    /// The code that stores in0, and passes it on to out0.
    std::string Text() const;

    LowArray<float> cells;
    Low<int32_t> writeIndex;
    Low<int32_t> length{kUsualLength};
};

/// Keeps the latest samples in a ring, and hands them out, oldest first, when it is triggered.
class CInstMonoToGraph2 final : public CInstStreamProbe {
public:
    explicit CInstMonoToGraph2(const Placement& placement);

    void Refresh() override;
    void L2R_Trigger(int id, int in) override;
    const FloatArray* R2L_GetFloatArray(int id, int out) override { return &m_snapshot; }

private:
    enum Input { kSignal, kLength, kTake };
    static constexpr int kRingSize = 16'384;

    void SetLength(int id);
    void TakeSnapshot();

    CaptureRing m_ring{kRingSize};
    FloatArray m_snapshot = FloatArray(CaptureRing::kUsualLength);
};
