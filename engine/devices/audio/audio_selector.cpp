#include "engine/devices/audio/audio_selector.h"

#include "engine/devices/audio/synth_audio.h"
#include "model/synth.h"

AudioSelector::AudioSelector(const Placement& placement, DeviceKind kind)
    : DeviceSelector(placement, Mode::Single, {.highlight{0xFF8080FF}, .selected{0xFF000080}}), m_kind(kind)
{
}

SynthAudio& AudioSelector::Audio() const
{
    return GetSynth().Service<SynthAudio>();
}

void AudioSelector::CloseDevice()
{
    if (!HasDevice())
        return;
    Select(kNone);
    RedrawList();
}

void AudioSelector::LoadExtra(ArchiveReader& archive, int version)
{
    const auto marking = GetSynth().Loading();
    DeviceSelector::LoadExtra(archive, version);
}

void AudioSelector::SelectAt(int option, Notify notify)
{
    if (IsOption(option) || !MayUseDevices()) {
        Select(option);
        if (MayUseDevices()) {
            UseSelectedDevices();
            if (notify == Notify::Yes)
                Audio().DeselectIfBusy();
        }
    }
    OnSelectionChanged();
}

void AudioSelector::Deselect(int option)
{
    if (IsOption(option)) {
        if (HasDevice() && MayUseDevices()) {
            Audio().NoteLastOutput(); // it may have waited for its device
            StopDevice();
        }
        DeviceSelector::Deselect(option);
    }
    OnSelectionChanged();
}
