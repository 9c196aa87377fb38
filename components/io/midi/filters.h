/// MIDI in, MIDI out.
#pragma once

#include "components/io/midi/midi_sender.h"

/// Passes the messages in which one field equals its Int.
template <auto Field>
class MidiFilter : public MidiSender {
public:
    using MidiSender::MidiSender;

private:
    enum { kMidi, kWanted };

    void L2R_Midi(int id, const MidiMessage& message, int in) override
    {
        if (message.*Field == In(kWanted).GetInt(id))
            Send(id, message);
    }
};

// clang-format off
struct CInstMidiChannelFilter : MidiFilter<&MidiMessage::channel> { using MidiFilter::MidiFilter; };
struct CInstNoteEqual         : MidiFilter<&MidiMessage::data1>   { using MidiFilter::MidiFilter; };
struct CInstMidiFilterPort    : MidiFilter<&MidiMessage::port>    { using MidiFilter::MidiFilter; };
// clang-format on

class CInstMidiSetPort : public MidiSender {
public:
    using MidiSender::MidiSender;

private:
    enum { kMidi, kPort };

    void L2R_Midi(int id, const MidiMessage& message, int in) override
    {
        if (In(kPort).IsLinked())
            message.port = In(kPort).GetInt(id);
        Send(id, message);
    }
};

/// "Midi Chord": any key plays a hundred.
class CInstMidiChord : public MidiSender {
public:
    using MidiSender::MidiSender;

private:
    static constexpr int16_t kLowest = 10, kHighest = 109;

    void L2R_Midi(int id, const MidiMessage& message, int in) override
    {
        if (message.status == MidiMessage::kNoteOn || message.status == MidiMessage::kNoteOff)
            for (int16_t note = kLowest; note <= kHighest; ++note)
                Send(id, {message.status, message.channel, note, message.data2});
    }
};

/// "Midi Buffer": holds short messages back until it is flushed.
class CInstMidiBuffer : public MidiSender {
public:
    using MidiSender::MidiSender;

private:
    enum { kMidi, kFlush, kClear };
    enum { kMidiOut, kDone };

    void L2R_Midi(int id, const MidiMessage& message, int in) override
    {
        m_queue.push_back({message.status, message.channel, message.data1, message.data2});
    }

    void L2R_Trigger(int id, int in) override
    {
        if (in == kClear)
            m_queue.clear();
        if (in != kFlush)
            return;
        for (const MidiMessage& message : std::exchange(m_queue, {})) // what comes round again waits for the next flush
            Send(NewTriggerId(), message);
        Out(kDone).SendTrigger(NewTriggerId());
    }

    void Unregister() override
    {
        m_queue.clear(); // the ends of its notes won't be heard
        MidiSender::Unregister();
    }

    std::vector<MidiMessage> m_queue;
};
