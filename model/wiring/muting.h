#pragma once

#include "model/inst.h"
#include "platform/scope.h"

/// While this is held, values travel as ever, but Trigger inputs hear nothing, nor do others that take events.
class Muting {
public:
    enum Reach {
        kNone,
        kSideEffects, ///< only those that write files, run programs, count
        kAll
    };

    explicit Muting(Reach reach) : m_reach(s_reach, reach) {}

    static bool Covers(const CInstInput& input)
    {
        if (s_reach == kNone)
            return false;
        const CInst& owner = input.GetOwner();
        const bool isTrigger = input.GetType() == ConnectorType::Trigger;
        if (const int in = input.GetIndex(); !owner.CanRelink(in))
            return isTrigger || (owner.ActsOn(in) && owner.RecordHolds(in)); // as at an Events component
        return isTrigger && s_reach == kAll;
    }

private:
    static inline Reach s_reach = kNone;
    ScopedValue<Reach> m_reach;
};
