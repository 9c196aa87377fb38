#pragma once

#include "model/inst.h"
#include "platform/scope.h"

/// While this is held, values travel as ever, but Trigger inputs hear nothing, nor do others that take events.
class Muting {
public:
    enum Reach {
        kNone,
        kRecorded, ///< only those that write files, run programs, count, or take what the component's record holds
        kAll
    };

    explicit Muting(Reach reach) : m_reach(s_reach, reach) {}

    static bool Covers(const CInstInput& input)
    {
        const CInst& owner = input.GetOwner();
        const int in = input.GetIndex();
        const bool isTrigger = input.GetType() == ConnectorType::Trigger;
        switch (s_reach) {
        case kNone: break;
        case kRecorded: return owner.RecordHolds(in) || (isTrigger && !owner.CanRelink(in));
        case kAll: // and others that act by their record, as at an Events component
            return isTrigger || (!owner.CanRelink(in) && owner.ActsOn(in) && owner.RecordHolds(in));
        }
        return false;
    }

private:
    static inline Reach s_reach = kNone;
    ScopedValue<Reach> m_reach;
};
