#include "engine/devices/midi/device_tables.h"

#include "engine/devices/midi/open_device.h"
#include "platform/messages.h"

#include <map>

namespace {

/// An open input, and the owner to which it delivers.
class CVLMidiReceiver final : private midi::CMIDIReceiver {
public:
    explicit CVLMidiReceiver(int deviceId) : m_deviceId(deviceId), m_device(deviceId, *this) {}

    MidiOwner* Owner() const { return m_owner; }
    void SetOwner(MidiOwner* owner) { m_owner = owner; }
    void Deliver() { m_device.Deliver(); }

private:
    void ReceiveShortMsg(const midi::CShortMsg& message) override
    {
        if (m_owner && midi::IsChannelStatus(message.Status()))
            m_owner->OnMidiInShort(m_deviceId, message.Status(), message.Channel(), message.Data1(), message.Data2());
    }

    void ReceiveLongMsg(ByteSpan sysEx) override
    {
        if (m_owner)
            m_owner->OnMidiInLong(m_deviceId, sysEx);
    }

    MidiOwner* m_owner = nullptr;
    int m_deviceId;
    midi::CMIDIInDevice m_device;
};

std::map<int, CVLMidiReceiver> g_inputs;
std::map<int, midi::CMIDIOutDevice> g_outputs;

} // namespace

std::vector<std::string> GetMidiDeviceNames(DeviceKind kind)
{
    std::vector<std::string> names = CurrentHardware().Names(kind);
    names.resize(std::min<size_t>(names.size(), kMaxMidiDevices));
    return names;
}

bool OpenMidiInDevice(MidiOwner& owner, int deviceId)
{
    if (deviceId < 0 || deviceId >= std::ssize(GetMidiDeviceNames(DeviceKind::MidiInput)))
        return false;
    try {
        g_inputs.try_emplace(deviceId, deviceId).first->second.SetOwner(&owner);
        return true;
    } catch (const midi::CMIDIInException&) {
        return false;
    }
}

bool OpenMidiOutDevice(int deviceId)
{
    if (deviceId < 0 || deviceId >= std::ssize(GetMidiDeviceNames(DeviceKind::MidiOutput)))
        return false;
    g_outputs.erase(deviceId);
    try {
        g_outputs.try_emplace(deviceId, deviceId);
        return true;
    } catch (const midi::CMIDIOutException&) {
        return false;
    }
}

bool IsMidiOutDeviceOpen(int deviceId)
{
    return g_outputs.contains(deviceId);
}

void DeliverWaitingMidi()
{
    for (auto input = g_inputs.begin(); input != g_inputs.end();) {
        const int id = input->first;
        input->second.Deliver();
        input = g_inputs.upper_bound(id); // a message may open and close devices
    }
}

bool SendMidiShortMessage(int deviceId, int status, int channel, int data1, int data2)
{
    if (!IsMidiOutDeviceOpen(deviceId))
        return false;
    try {
        g_outputs.at(deviceId).SendShortMsg({status, channel, data1, data2});
        return true;
    } catch (const midi::CMIDIOutException&) {
        return false;
    }
}

bool SendMidiLongMessage(int deviceId, ByteSpan sysEx)
{
    if (!IsMidiOutDeviceOpen(deviceId))
        return false;
    try {
        g_outputs.at(deviceId).SendLongMsg(sysEx);
        return true;
    } catch (const midi::CMIDIOutException& exception) {
        ShowMessage(exception.what());
        return false;
    }
}

void CloseLostMidiDevices()
{
    const auto close = [](auto& devices, DeviceKind kind) {
        std::erase_if(devices, [kind](const auto& device) { return !CurrentHardware().IsThere(kind, device.first); });
    };
    close(g_inputs, DeviceKind::MidiInput);
    close(g_outputs, DeviceKind::MidiOutput);
}

void CloseMidiInDevices()
{
    g_inputs.clear();
}

void CloseMidiOutDevices()
{
    g_outputs.clear();
}

void ReopenMidiDevices(MidiOwner* owner)
{
    if (!owner) {
        CloseMidiInDevices();
        CloseMidiOutDevices();
        return;
    }
    // An output that stays in use stays open: closing it would undo the connections that people have made to it.
    std::erase_if(g_outputs, [&](const auto& output) { return !owner->UsesMidiOut(output.first); });
    for (int id = 0; id < kMaxMidiDevices; ++id) {
        if (owner->UsesMidiIn(id))
            OpenMidiInDevice(*owner, id);
        if (owner->UsesMidiOut(id) && !IsMidiOutDeviceOpen(id) && !OpenMidiOutDevice(id))
            owner->OnMidiOutLost(id);
    }
}

void ReleaseMidiSynth(const MidiOwner& owner)
{
    for (auto& [id, receiver] : g_inputs) {
        if (receiver.Owner() == &owner)
            receiver.SetOwner(nullptr);
    }
}
