#include "engine/devices/midi/midi_out.h"

#include "engine/devices/midi/devices.h"
#include "engine/devices/midi/synth_midi.h"
#include "model/messages/midi_message.h"

CInstXMidiOut::CInstXMidiOut(const Placement& placement, Mode mode)
    : MidiSelector(placement, mode, {.leftAligned = false})
{
    CInstXMidiOut::FillOptions();
}

void CInstXMidiOut::L2R_Midi(int, const MidiMessage& message, int)
{
    const int channel = std::max(message.channel - 1, 0); // event code leaves the channel at 0
    for (const int device : SelectedOptions()) {
        if (!message.sysEx.empty())
            SendMidiLongMessage(device, message.sysEx);
        else
            SendMidiShortMessage(device, message.status, channel, message.data1, message.data2);
    }
}

void CInstXMidiOut::FillOptions()
{
    SetOptions(GetMidiOutDeviceNames());
    m_trials.assign(GetOptionCount(), Trial::NotYet);
}

bool CInstXMidiOut::IsOptionBlocked(int option)
{
    return IsOption(option) && (!CanBeOpened(option) || Midi().Outputs().IsHeldByAnother(option, *this));
}

bool CInstXMidiOut::CanBeOpened(int device)
{
    Trial& trial = m_trials[device];
    if (trial == Trial::NotYet && !IsMidiOutDeviceOpen(device)) {
        try {
            const midi::CMIDIOutDevice onTrial(device);
            trial = Trial::Opened;
        } catch (const midi::CMIDIOutException&) {
            trial = Trial::Failed;
            RenameOption(device, "<in use by other application>");
        }
    }
    return trial != Trial::Failed;
}

bool CInstXMidiOut::Claim(int option)
{
    if (!OpenMidiOutDevice(option))
        return false;
    Midi().Outputs().Claim(option, *this);
    return true;
}

void CInstXMidiOut::Release(int option)
{
    Midi().Outputs().Release(option, *this);
}
