#pragma once

#include "model/interface/values.h"

class CInst;
class ParserRule;
class RecordSet;
struct MidiMessage;
struct VoiceEvent;

using InstList = std::vector<CInst*>;

/// Events are pushed, from left to right: L2R_Trigger tells that something arrived at the input `in`.
class InstEvents : public InstValues {
public:
    /// The value upstream has changed: pull it, or pass the trigger on, with the same id. It comes once by each way
    /// that leads here. An operator passes an id on only once, and a Counter counts each time.
    virtual void L2R_Trigger(int id, int in) {}
    /// Goes ahead of a trigger with this id that will take several ways. The trigger itself may never come.
    virtual void L2R_AnnounceTrigger(int id, int in) = 0;

    // Four questions say how a component takes part in triggers.

    /// Does a trigger at this input make the component do something, as at a Counter? Then that waits for the trigger.
    /// An Add is only told of a value, and may read it early.
    virtual bool ActsOn(int in) const = 0;
    /// Does a new link or an undo send this input a trigger? Not at a Counter, which would count it.
    virtual bool CanRelink(int in) const { return true; }
    /// Does the component keep its value when the link has gone, as a Float box does? An Add is told of a 0.
    virtual bool KeepsWhenUnlinked() const { return false; }
    /// Does the record hold what triggers at this input do, as an array's does? Then they pass it by during a load.
    virtual bool RecordHolds(int in) const { return KeepsWhenUnlinked(); }

    virtual void L2R_Midi(int id, const MidiMessage& message, int in) {}
    virtual void L2R_MidiAllNotesOff(int id, int in) {}

    virtual void L2R_VoiceNew(int id, const VoiceEvent& voice, int in) {}
    virtual void L2R_VoiceAttack(int id, const VoiceEvent& voice, int in) {}
    virtual void L2R_VoiceUpdate(int id, const VoiceEvent& voice, int in) {}
    virtual void L2R_VoiceRelease(int id, const VoiceEvent& voice, int in) {}
    /// A voice that this component sent out has ended.
    virtual void InitVoiceRecord(int tag) {}

    virtual const ParserRule* L2R_GetRule(int id, int in) { return nullptr; }
    virtual void L2R_GetRecordSet(int id, RecordSet& records, int in) {}
};
