#pragma once

#include "model/inst.h"
#include "model/wiring/wire.h"
#include "platform/scope.h"

/// While this is held, values travel as ever, but Trigger inputs hear nothing, nor do others that take events.
class Muting {
public:
    enum Reach {
        kNone,
        kSideEffects, ///< only those that write files, run programs, count
        kAll
    };

    explicit Muting(Reach reach) : m_reach(s_reach, reach), m_wire(s_wire, s_wire) {}
    /// Those that the wire leads to, and side effects.
    explicit Muting(const Wire& wire) : m_reach(s_reach, s_reach), m_wire(s_wire, &wire) {}

    static bool Covers(const CInstInput& input)
    {
        if (s_reach == kNone && !s_wire)
            return false;
        const CInst& owner = input.GetOwner();
        const bool isTrigger = input.GetType() == ConnectorType::Trigger;
        if (!owner.CanRelink(input.GetIndex()))
            return isTrigger || owner.WhatItKeeps() == CInst::Keeps::Deeds; // as at an Events component
        return isTrigger && (s_reach == kAll || (s_wire && std::ranges::count(s_wire->consumers, &input) > 0));
    }

private:
    static inline Reach s_reach = kNone;
    static inline const Wire* s_wire = nullptr;
    ScopedValue<Reach> m_reach;
    ScopedValue<const Wire*> m_wire;
};
