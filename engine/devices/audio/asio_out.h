#pragma once

#include "engine/devices/audio/asio_selector.h"
#include "engine/streams/sound_output.h"

/// ASIO Out: plays each of its inputs on one channel of a low-latency driver.
class CInstAsioOut final : public AsioSelector<CInstInput> {
public:
    explicit CInstAsioOut(const Placement& placement);

    SoundOutput& Sound() { return m_sound; }
    /// Fills a stretch of the driver's buffers. On the audio thread, with the engine lock held.
    void Process(std::span<float* const> outputs, int first, int frames);

    CInstInput* GetInput(int index) override { return GetChannel(index); }
    void OnInputLinksChanged(int in) override { RefreshChannels(); }
    void Refresh() override;
    void Unregister() override;

    void L2R_ReLink(int id, int in) override { m_sound.ReLink(id); }
    void L2R_ReLinkAll(int id, int in) override { m_sound.ReLinkAll(id); }
    std::string R2L_GetString(int id, CInstReference* reference, int out) override;
    /// The first channel from its first sound after the last compile, for about two seconds; null before that.
    const FloatArray* R2L_GetFloatArray(int id, int out) override;

private:
    void UseSelectedDevices() override;
    void OnSelectionChanged() override { Out(0).SendTrigger(NewTriggerId()); }
    void OnControlPanelClosed() override;
    void Capture(std::span<const float> samples);
    void RestartCaptureAfterCompile();

    StreamEngine& m_engine;
    SoundOutput m_sound{*this};

    // Under the engine lock.
    FloatArray m_capture; ///< never grows beyond what is reserved
    int m_capturedCompile = 0;

    FloatArray m_captureCopy;
};
