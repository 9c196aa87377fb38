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
    /// The value upstream has changed: pull it, or pass the trigger on, with the same id.
    virtual void L2R_Trigger(int id, int in) {}
    /// Goes ahead of a trigger with this id that will take several ways. The trigger itself may never come.
    virtual void L2R_AnnounceTrigger(int id, int in) = 0;

    /// What a component keeps of the values that triggers tell it of.
    enum class Keeps {
        Results, ///< at most what follows from its inputs, for as long as they are linked
        Values,  ///< as its own, also when the link has gone
        Deeds    ///< what the triggers did, each in its turn
    };
    virtual Keeps WhatItKeeps() const { return Keeps::Results; }
    /// Whether its record holds what a trigger at this input tells it of. A load then passes it by.
    virtual bool RecordHolds(int in) const { return WhatItKeeps() >= Keeps::Values; }
    /// Whether a new link or an undo sends this input a trigger. False where each trigger counts, as at a counter.
    virtual bool CanRelink(int in) const { return true; }
    /// Whether a trigger at this input does something, and doesn't only tell of a value. Then it waits for its turn.
    virtual bool ActsOn(int in) const = 0;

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
