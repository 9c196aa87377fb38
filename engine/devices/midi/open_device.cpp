#include "engine/devices/midi/open_device.h"

#include "engine/devices/hardware.h"
#include "platform/midi/message_queue.h"

namespace midi {
namespace {

constexpr size_t kMaxErrorText = 128;

template <typename Exception, typename Call>
auto Throwing(Call call)
{
    try {
        return call();
    } catch (const MidiPortError& error) {
        throw Exception(std::string(error.what()).substr(0, kMaxErrorText));
    }
}

} // namespace

struct CMIDIInDevice::Inbox {
    CMIDIReceiver* receiver; ///< null once the device is closed
    MessageQueue queue;
};

CMIDIInDevice::CMIDIInDevice(int deviceId, CMIDIReceiver& receiver)
    : m_inbox(std::make_shared<Inbox>(&receiver)), m_doorbell([this] { Deliver(); })
{
    const auto onPortThread = [this](ByteSpan message) {
        if (!message.empty() && m_inbox->queue.Push(message))
            m_doorbell.Ring();
    };
    m_port = Throwing<CMIDIInException>([&] { return CurrentHardware().OpenMidiInput(deviceId, onPortThread); });
}

CMIDIInDevice::~CMIDIInDevice()
{
    m_inbox->receiver = nullptr;
}

void CMIDIInDevice::Deliver()
{
    const std::shared_ptr<Inbox> inbox = m_inbox;
    for (Bytes message; inbox->receiver && inbox->queue.Pop(message);) {
        if (message[0] == kSysEx)
            inbox->receiver->ReceiveLongMsg(message);
        else
            inbox->receiver->ReceiveShortMsg(CShortMsg(message));
    }
}

CMIDIOutDevice::CMIDIOutDevice(int deviceId)
    : m_port(Throwing<CMIDIOutException>([&] { return CurrentHardware().OpenMidiOutput(deviceId); }))
{
}

void CMIDIOutDevice::Send(ByteSpan message)
{
    if (!message.empty())
        Throwing<CMIDIOutException>([&] { m_port->Send(message); });
}

} // namespace midi
