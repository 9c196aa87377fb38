#include "engine/devices/midi/synth_midi.h"

#include "catalogue/kinds.h"
#include "engine/devices/midi/midi_in.h"
#include "engine/devices/midi/midi_out.h"
#include "model/messages/midi_message.h"
#include "model/module/module.h"
#include "model/synth.h"
#include "platform/files/settings.h"

namespace {

constexpr int kNavigatorNeverUpdates = 2;

} // namespace

void SynthMidi::SendFromKeyboard(const MidiMessage& message)
{
    if (CInstMidiExtIn* external = m_externalInputs.Of(kPcKeyboard))
        external->SendMidi(m_synth.NewTriggerId(), message);
    if (CInstXMidiIn* input = m_inputs.Of(kPcKeyboard))
        input->SendMidi(kPcKeyboard, message);
}

void SynthMidi::ToggleFirstMidiInDevice()
{
    CInstXMidiIn* input = m_inputs.Of(kPcKeyboard);
    if (!input)
        input = static_cast<CInstXMidiIn*>(m_synth.Root().FindInstByKind(Kind::MidiIn));
    if (input)
        input->ToggleOption(CInstXMidiIn::kPcKeyboardOption);
}

void SynthMidi::OnMidiInShort(int deviceId, int status, int channel, int data1, int data2)
{
    CInstXMidiIn* input = m_inputs.Of(deviceId);
    if (!input)
        return;
    // A controller that is being turned must not flood the windows with redraws.
    const auto automating = m_synth.Automating();
    int& navigatorUpdates = GetAppSettings().navigatorUpdates;
    const ScopedValue quietNavigator(navigatorUpdates, std::max(navigatorUpdates, kNavigatorNeverUpdates));
    input->SendMidi(deviceId, {int16_t(status), int16_t(channel + 1), int16_t(data1), int16_t(data2)});
}

void SynthMidi::OnMidiInLong(int deviceId, ByteSpan sysEx)
{
    if (CInstXMidiIn* input = m_inputs.Of(deviceId))
        input->SendMidi(deviceId, {.sysEx = sysEx});
}

void SynthMidi::OnMidiOutLost(int deviceId)
{
    m_outputs.Of(deviceId)->DeselectIfSelected(MidiOutDeviceList().EntryOf(deviceId));
}
