/// MIDI in, MIDI out.
#pragma once

#include "model/inst.h"
#include "model/synth.h"
#include "model/wiring/midi_ways.h"

/// Passes the messages in which one field equals its Int, and the end of each note that it has let begin.
template <auto Field>
class MidiFilter : public CInst {
public:
    using CInst::CInst;

private:
    enum { kMidi, kWanted };

    void L2R_Midi(int id, const MidiMessage& message, int in) override
    {
        const auto& ways = GetSynth().template Service<MidiWays>();
        if (message.*Field == In(kWanted).GetInt(id) || ways.FindPort(Out(0), message) == message.port)
            Out(0).Midi(id, message);
    }
};

// clang-format off
struct CInstMidiChannelFilter : MidiFilter<&MidiMessage::channel> { using MidiFilter::MidiFilter; };
struct CInstNoteEqual         : MidiFilter<&MidiMessage::data1>   { using MidiFilter::MidiFilter; };
struct CInstMidiFilterPort    : MidiFilter<&MidiMessage::port>    { using MidiFilter::MidiFilter; };
// clang-format on

/// A note ends on the port on which it has begun.
class CInstMidiSetPort : public CInst {
public:
    using CInst::CInst;

private:
    enum { kMidi, kPort };

    void L2R_Midi(int id, const MidiMessage& message, int in) override
    {
        const int16_t port = In(kPort).IsLinked() ? In(kPort).GetInt(id) : message.port;
        message.port = GetSynth().Service<MidiWays>().FindPort(Out(0), message).value_or(port);
        Out(0).Midi(id, message);
    }
};

/// "Midi Chord": any key plays a hundred.
class CInstMidiChord : public CInst {
public:
    using CInst::CInst;

private:
    static constexpr int16_t kLowest = 10, kHighest = 109;

    void L2R_Midi(int id, const MidiMessage& message, int in) override
    {
        if (message.IsNote())
            for (int16_t note = kLowest; note <= kHighest; ++note)
                Out(0).Midi(id, {message.status, message.channel, note, message.data2});
    }
};

/// "Midi Buffer": holds short messages back until it is flushed.
class CInstMidiBuffer : public CInst {
public:
    using CInst::CInst;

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
            Out(0).Midi(NewTriggerId(), message);
        Out(kDone).SendTrigger(NewTriggerId());
    }

    void Unregister() override { m_queue.clear(); } // the ends of its notes won't be heard

    std::vector<MidiMessage> m_queue;
};
