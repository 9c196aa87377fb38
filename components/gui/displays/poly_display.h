#pragma once

#include "engine/streams/dialect_component.h"

/// "Poly Display", superseded. It passes a stream on and keeps the first 512 samples of each sound process, which it
/// hands out as a graph when that process has gone.
class CInstPolyDisplay : public CInstDynBase {
public:
    explicit CInstPolyDisplay(const Placement& placement);

    const FloatArray* R2L_GetGraph(int id, int out) override { return m_graph.empty() ? nullptr : &m_graph; }
    void AddSoundProcess() override;
    void RemoveSoundProcess() override;

private:
    static constexpr int kFrames = 2048;
    struct alignas(kVectorBytes) Frame {
        float lanes[kLaneCount];
    };

    void InitData(CPolySection& section) override;
    void InitSound(int id, CSoundProcess& process, int lane) override;
    void DrawBox(Graphics& graphics, float zoom, PointF at) const override;
    /// The first lane of so many frames.
    FloatArray CopyCapture(int count) const;

    LowArray<Frame> m_capture{kFrames};
    Low<int32_t> m_counter; ///< of floats
    FloatArray m_graph;
};
