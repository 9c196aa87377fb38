#include "components/gui/edits/arriving_texts.h"

#include "model/inst.h"
#include "model/messages/midi_message.h"
#include "platform/text/text.h"

std::string PullTextFor(const CInst& box, const std::string& held, CInstInput& input, int id)
{
    // Such a loop may go only one round for each event, so that no link ever counts it.
    constexpr size_t kLongestFedBack = 64 << 10;
    std::string text = input.GetString(id);
    if (!box.Out(0).IsSending() || text.size() <= std::max(kLongestFedBack, held.size()))
        return text;
    input.GiveUpOnText();
    return {};
}

std::optional<std::string> DescriptionOf(const MidiMessage& message)
{
    const auto [status, channel, data1, data2, sysEx, port] = message;
    switch (status) {
    case MidiMessage::kNoteOff: return Format("NOTEOFF note=%d vel=%d ch=%d", data1, data2, channel);
    case MidiMessage::kNoteOn: return Format("NOTEON note=%d vel=%d ch=%d", data1, data2, channel);
    case MidiMessage::kControlChange: return Format("CC data1=%d data2=%d ch=%d", data1, data2, channel);
    case MidiMessage::kProgramChange: return Format("PROGCHG data1=%d data2=%d ch=%d", data1, data2, channel);
    case MidiMessage::kChannelPressure: return Format("ATOUCH data1=%d data2=%d ch=%d", data1, data2, channel);
    case MidiMessage::kPitchBend: return Format("PBEND bend=%d ch=%d", data2, channel);
    default: return std::nullopt;
    }
}
