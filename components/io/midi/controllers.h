/// Components that follow one number in the MIDI that they hear.
#pragma once

#include "model/inst.h"
#include "model/messages/midi_message.h"
#include "model/synth.h"

class MidiNumber : public CInst {
protected:
    MidiNumber(const Placement& placement, int number) : CInst(placement), m_number(number) {}

    /// Sends it when it is news.
    void Follow(int number)
    {
        if (std::exchange(m_number, number) != number)
            Out(0).SendTrigger(NewTriggerId());
    }

    int m_number;

private:
    int R2L_GetInt(int id, int out) override { return m_number; }
};

class CInstMidiAftertouch : public MidiNumber {
public:
    explicit CInstMidiAftertouch(const Placement& placement) : MidiNumber(placement, 0) {}

private:
    void L2R_Midi(int id, const MidiMessage& message, int in) override
    {
        if (message.status == MidiMessage::kChannelPressure)
            Follow(message.data1);
    }
};

class CInstMidiPitchBend : public MidiNumber {
public:
    explicit CInstMidiPitchBend(const Placement& placement) : MidiNumber(placement, kCentre) {}

private:
    static constexpr int kCentre = 8192;

    void L2R_Midi(int id, const MidiMessage& message, int in) override
    {
        if (message.status == MidiMessage::kPitchBend)
            Follow(message.data1 + 128 * message.data2);
    }

    void OnInputLinksChanged(int in) override
    {
        if (!GetSynth().IsRewiring())
            m_number = In(0).IsLinked() ? kCentre : 0;
    }
};

class CInstMidiCC : public MidiNumber {
public:
    explicit CInstMidiCC(const Placement& placement) : MidiNumber(placement, 0) {}

private:
    enum { kMidi, kController };
    enum { kValue, kHeard };

    void L2R_Midi(int id, const MidiMessage& message, int in) override
    {
        if (message.status != MidiMessage::kControlChange || message.data1 != In(kController).GetInt(id))
            return;
        const auto automating = GetSynth().Automating();
        Follow(message.data2);
        Out(kHeard).SendTrigger(NewTriggerId());
    }
};

/// "Get Port"
class CInstMidiPort : public MidiNumber {
public:
    explicit CInstMidiPort(const Placement& placement) : MidiNumber(placement, MidiMessage().port) {}

private:
    void L2R_Midi(int id, const MidiMessage& message, int in) override
    {
        m_number = message.port;
        Out(0).SendTrigger(NewTriggerId());
    }
};
