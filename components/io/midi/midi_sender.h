#pragma once

#include "model/inst.h"
#include "model/messages/held_keys.h"
#include "model/wiring/journey.h"

/// A component that sends MIDI. When it leaves the schematic it ends the notes that it has begun, since
/// their note-offs would no longer get through.
class MidiSender : public CInst {
public:
    using CInst::CInst;

protected:
    void Send(int id, const MidiMessage& message)
    {
        if (Journey::current.IsOverdue()) // no link would carry it
            return;
        m_heldKeys.Follow(message);
        Deliver(id, message);
    }

    virtual void Deliver(int id, const MidiMessage& message) { Out(0).Midi(id, message); }

    void Unregister() override
    {
        for (const MidiMessage& ending : m_heldKeys.TakeEndings())
            Deliver(NewTriggerId(), ending);
    }

private:
    HeldKeys m_heldKeys;
};
