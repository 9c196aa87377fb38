#pragma once

#include "engine/devices/audio/audio_selector.h"
#include "engine/streams/sound_output.h"

/// Direct Sound Out: plays its two inputs, left and right, on an ordinary sound device.
class CInstDirectSoundOut final : public AudioSelector {
public:
    explicit CInstDirectSoundOut(const Placement& placement);

    SoundOutput& Sound() { return m_sound; }
    /// On the audio thread, with the engine lock held.
    void Render(std::span<int16_t> interleaved);

    void FillOptions() override;
    void Refresh() override;
    void Unregister() override;

    void L2R_ReLink(int id, int in) override { m_sound.ReLink(id); }
    void L2R_ReLinkAll(int id, int in) override { m_sound.ReLinkAll(id); }
    std::string R2L_GetString(int id, CInstReference* reference, int out) override { return m_sound.Dump(); }

private:
    int GetListRows() const override { return std::max(RowCentre(InputCount()), AudioSelector::GetListRows()); }
    void UseSelectedDevices() override;
    void StopDevice() override;
    void OnSelectionChanged() override { Out(0).SendTrigger(NewTriggerId()); }

    StreamEngine& m_engine;
    SoundOutput m_sound{*this};
};
