#pragma once

#include "model/inst.h"
#include "platform/scope.h"

/// While this is held, values travel as ever, but Trigger inputs hear nothing.
class Muting {
public:
    enum Reach {
        kNone,
        kSideEffects, ///< only those that a new link wouldn't trigger either: they write files, run programs, count
        kAll
    };

    explicit Muting(Reach reach) : m_scope(s_reach, reach) {}

    static bool Covers(const CInstInput& input)
    {
        return s_reach != kNone && input.GetType() == ConnectorType::Trigger &&
               (s_reach == kAll || !input.GetOwner().CanRelink(input.GetIndex()));
    }

private:
    static inline Reach s_reach = kNone;
    ScopedValue<Reach> m_scope;
};
