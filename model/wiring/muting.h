#pragma once

#include "model/inst.h"
#include "platform/scope.h"

/// While this is held, values travel as ever, but some inputs hear nothing.
class Muting {
public:
    enum Inputs {
        kNone,
        kRecorded, ///< those that write files, run programs, count, or take what the component's record holds
        kEvents    ///< all Trigger inputs, and others that act on each trigger
    };

    explicit Muting(Inputs inputs) : m_inputs(s_inputs, inputs) {}

    static bool Covers(const CInstInput& input)
    {
        const CInst& owner = input.GetOwner();
        const int in = input.GetIndex();
        const bool isTrigger = input.GetType() == ConnectorType::Trigger;
        switch (s_inputs) {
        case kNone: break;
        case kRecorded: return owner.RecordHolds(in) || (isTrigger && !owner.CanRelink(in));
        case kEvents: // an Events component runs its handlers at inputs of any type
            return isTrigger || (!owner.CanRelink(in) && owner.ActsOn(in) && owner.RecordHolds(in));
        }
        return false;
    }

private:
    static inline Inputs s_inputs = kNone;
    ScopedValue<Inputs> m_inputs;
};
