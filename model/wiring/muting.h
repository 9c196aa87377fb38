#pragma once

#include "model/inst.h"
#include "platform/scope.h"

/// While this is held, values travel as ever, but Trigger inputs hear nothing, nor do others that take events.
class Muting {
public:
    enum Reach {
        kNone,
        kSideEffects, ///< only those that write files, run programs, count
        kRecorded,    ///< these, and those that take a value which the component's record holds
        kAll
    };

    explicit Muting(Reach reach) : m_reach(s_reach, reach) {}

    static bool Covers(const CInstInput& input)
    {
        if (s_reach == kNone)
            return false;
        const CInst& owner = input.GetOwner();
        const bool isTrigger = input.GetType() == ConnectorType::Trigger;
        const int in = input.GetIndex();
        if (s_reach == kRecorded && owner.RecordHolds(in))
            return true;
        if (!owner.CanRelink(in))
            return isTrigger || (owner.ActsOn(in) && owner.RecordHolds(in)); // as at an Events component
        return isTrigger && s_reach == kAll;
    }

private:
    static inline Reach s_reach = kNone;
    ScopedValue<Reach> m_reach;
};
