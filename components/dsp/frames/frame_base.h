#pragma once

#include "asm/running/callback.h"
#include "engine/streams/stream_component.h"

/// Its code takes the first word at a Frame input for an address. A Template lets any stream be linked there, and
/// what is no frame counts as no link.
class FrameReader : public CInstDynBase2 {
public:
    using CInstDynBase2::CInstDynBase2;

protected:
    void AllocateExtra(DataLayout& layout) override;
};

/// The base of components that compute 256 samples at a time in C++. Their generated code is only a call, made on the
/// first sample of each frame. Their connectors are all of the type Frame.
class CInstFrameBase : public FrameReader {
public:
    explicit CInstFrameBase(const Placement& placement);

protected:
    /// On the audio thread, once for each data block that the component is part of. It may use SSE freely.
    virtual void ProcessFrame() noexcept = 0;

    /// For one whose connectors have come later. The statements run before each call, and may use EAX and EBX.
    void RecompileCall(const std::string& statements = {});
    void AllocateExtra(DataLayout& layout) override;

    // What ProcessFrame works on.
    uint8_t* BlockOfFrame() const { return m_dataBlock->Get(); }
    bool IsLaneHeard(int lane) const;
    /// Zeros, when the input has no link.
    std::span<const float, kFrameSamples> InputFrame(int in, int lane) const;
    std::span<float, kFrameSamples> OutputFrame(int out, int lane) const;
    /// A float that lasts from frame to frame, and is 0 when a voice starts.
    float& State(int lane) const;

private:
    static void CallProcessFrame(void* self) noexcept;

    // The code writes these before each call. The component's own offsets won't do: a compile may be changing them.
    Low<LowPtr<uint8_t>> m_dataBlock;
    Low<int32_t> m_stateOffset;
    LowArray<LowPtr<float>> m_inputFrames, m_outputFrames;
    Callback m_callback{CallProcessFrame, this};
};
