#include "engine/devices/midi/midi_out.h"

#include "engine/devices/midi/open_device.h"
#include "engine/devices/midi/synth_midi.h"
#include "model/host.h"

namespace {

constexpr int kHostStudio = -1;

void SendTo(int deviceId, const MidiMessage& message)
{
    const int channel = midi::CShortMsg(message).Channel();
    if (deviceId == kHostStudio)
        CurrentHost().SendMidi(message);
    else if (!message.sysEx.empty())
        SendMidiLongMessage(deviceId, message.sysEx);
    else
        SendMidiShortMessage(deviceId, message.status, channel, message.data1, message.data2);
}

} // namespace

CInstXMidiOut::CInstXMidiOut(const Placement& placement, Mode mode)
    : MidiSelector(placement, mode, {.leftAligned = false}, MidiOutDeviceList())
{
}

void CInstXMidiOut::L2R_Midi(int, const MidiMessage& message, int)
{
    if (!IsLive()) // others that leave with it may still end their notes
        return;
    for (const int option : SelectedOptions()) {
        m_heldKeys[DeviceOf(option)].Follow(message);
        SendTo(DeviceOf(option), message);
    }
}

void CInstXMidiOut::FillOptions()
{
    MidiSelector::FillOptions();
    m_trials.clear();
}

bool CInstXMidiOut::IsOptionBlocked(int option)
{
    return IsOption(option) && (!CanBeOpened(option) || Midi().Outputs().IsHeldByAnother(DeviceOf(option), *this));
}

bool CInstXMidiOut::CanBeOpened(int option)
{
    const int device = DeviceOf(option);
    Trial& trial = m_trials[option];
    if (trial == Trial::NotYet && device != kHostStudio && IsThere(option) && !IsMidiOutDeviceOpen(device)) {
        try {
            const midi::CMIDIOutDevice onTrial(device);
            trial = Trial::Opened;
        } catch (const midi::CMIDIOutException&) {
            trial = Trial::Failed;
            RenameOption(option, "<in use by other application>");
        }
    }
    return trial != Trial::Failed;
}

bool CInstXMidiOut::Holds(int deviceId) const
{
    return Midi().Outputs().Holds(deviceId, *this);
}

bool CInstXMidiOut::Claim(int deviceId)
{
    if (deviceId != kHostStudio && !OpenMidiOutDevice(deviceId))
        return false;
    Midi().Outputs().Claim(deviceId, *this);
    return true;
}

void CInstXMidiOut::Release(int deviceId)
{
    Midi().Outputs().Release(deviceId, *this);
    for (const MidiMessage& release : m_heldKeys[deviceId].TakeReleases())
        SendTo(deviceId, release);
}
