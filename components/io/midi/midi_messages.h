/// From MIDI messages to numbers, and back.
#pragma once

#include "model/inst.h"
#include "model/messages/midi_message.h"

/// "MIDI Splitter": shows the fields of the last message.
class CInstMidiToInt : public CInst {
public:
    using CInst::CInst;

private:
    void L2R_Midi(int id, const MidiMessage& message, int in) override
    {
        if (!message.sysEx.empty())
            return;
        m_fields = {message.status, message.channel, message.data1, message.data2};
        TriggerOutputsSeparately();
    }

    int R2L_GetInt(int id, int out) override { return out < std::ssize(m_fields) ? m_fields[out] : 0; }

    std::array<int, 4> m_fields{};
};

class CInstMidiEvent : public CInst {
public:
    using CInst::CInst;

private:
    enum { kStatus, kChannel, kData1, kData2, kSend };

    bool CanRelink(int in) const override { return in != kSend; }
    void L2R_Trigger(int id, int in) override
    {
        if (in != kSend)
            return;
        MidiMessage message;
        message.status = In(kStatus).GetInt(id);
        message.channel = std::clamp(In(kChannel).GetInt(id), 1, 16);
        message.data1 = In(kData1).GetInt(id);
        message.data2 = In(kData2).GetInt(id);
        Out(0).Midi(id, message);
    }
};
