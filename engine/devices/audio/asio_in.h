#pragma once

#include "asm/units/code.h"
#include "engine/devices/audio/asio_host.h"
#include "engine/devices/audio/asio_selector.h"

#include <array>

/// ASIO In: each input channel of a low-latency driver as a Mono stream. What comes in is heard in the same buffer.
class CInstAsioIn final : public AsioSelector<CInstOutput> {
public:
    explicit CInstAsioIn(const Placement& placement) : AsioSelector(placement) {}

    CInstOutput* GetOutput(int index) override { return GetChannel(index); }
    void OnOutputLinksChanged(int out) override { RefreshChannels(); }
    void Unregister() override;

    void R2L_AllocateOffsets(int id, DataLayout& layout, int out) override;
    int R2L_GetOffset(int out) override;
    void R2L_Compile(int id, int stage, CodeBuffer& code, int out) override;

private:
    void UseSelectedDevices() override;
    void OnControlPanelClosed() override;

    std::unique_ptr<CCode> m_pCode;
    std::vector<int> m_outOffsets;
    OncePerId m_allocation;
    std::array<OncePerId, kStageCount> m_stages;
};
