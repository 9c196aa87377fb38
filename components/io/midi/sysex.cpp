#include "components/io/midi/sysex.h"

#include "model/messages/midi_message.h"
#include "platform/midi/midi_status.h"
#include "platform/text/text.h"

#include <charconv>

void CInstStringToSysex::L2R_Trigger(int id, int in)
{
    if (in != kSend)
        return;
    const std::string text = In(kText).GetString(id);
    Bytes bytes(text.size() / 2);
    if (bytes.size() < 2)
        return;
    uint8_t byte = 0; // a pair that is no number leaves it as it was
    for (size_t i = 0; i < bytes.size(); ++i) {
        std::from_chars(&text[2 * i], &text[2 * i + 2], byte, 16);
        bytes[i] = byte & midi::kDataMask;
    }
    bytes.front() = midi::kSysEx;
    bytes.back() = midi::kEndOfSysEx;
    Out(0).Midi(NewTriggerId(), {.sysEx = bytes});
}

void CInstSysexToString::L2R_Midi(int, const MidiMessage& message, int)
{
    if (message.sysEx.empty())
        return;
    m_text.clear();
    for (const uint8_t byte : message.sysEx)
        m_text += Format("%02X", byte);
    Out(kArrived).SendTrigger(NewTriggerId());
}
