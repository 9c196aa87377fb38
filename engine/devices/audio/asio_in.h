#pragma once

#include "asm/units/code.h"
#include "engine/devices/audio/asio_host.h"
#include "engine/devices/audio/asio_selector.h"
#include "platform/memory/low_memory.h"

#include <array>

/// ASIO In: each input channel of a low-latency driver as a Mono stream. It keeps a copy of the buffer, and its code
/// reads one sample after the other from there, so what comes in is heard in the same buffer.
class CInstAsioIn final : public AsioSelector<CInstOutput> {
public:
    static constexpr int kMaxFrames = 4096;

    explicit CInstAsioIn(const Placement& placement) : AsioSelector(placement) {}

    /// Takes in a stretch of the driver's buffers. On the audio thread, with the engine lock held.
    void Process(std::span<const float* const> inputs, int first, int frames);

    void CloseDevice() override;
    CInstOutput* GetOutput(int index) override { return GetChannel(index); }
    void OnOutputLinksChanged(int out) override { RefreshChannels(); }
    void Unregister() override;

    void R2L_AllocateOffsets(int id, DataLayout& layout, int out) override;
    int R2L_GetOffset(int out) override;
    void R2L_Compile(int id, int stage, CodeBuffer& code, int out) override;

private:
    void UseSelectedDevices() override;
    void OnControlPanelClosed() override;
    std::string GenerateCode() const;

    std::unique_ptr<CCode> m_pCode;
    std::vector<int> m_outOffsets;
    OncePerId m_allocation;
    std::array<OncePerId, kStageCount> m_stages;

    // The code knows these by their addresses.
    Low<int32_t> m_readPosition;
    Low<int32_t> m_bufferSize{512};
    LowArray<std::array<float, kMaxFrames>> m_channels{kMaxAsioChannels};
};
