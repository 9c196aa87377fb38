#pragma once

#include "editor/editing/schematic_modifier.h"
#include "support/dice.h"

/// Does what a restless user might. Each call is one edit or none, and may throw Refusal.
class Monkey : Dice {
public:
    enum Manner {
        kOrderly,  ///< types what was never typed before, and lets only streams run in circles
        kReckless, ///< types awkward numbers, and closes any loop
    };

    /// It stays within a module; by default that is the whole schematic.
    Monkey(CSchematicModifier& edit, std::span<const Kind> kinds, Manner manner, unsigned seed,
           CInstCustom* cage = nullptr);

    void Act();
    void Place(CInstCustom& module);
    void Link(CInstCustom& module);

private:
    Point Spot() { return {Below(60), Below(60)}; }

    std::string TextFor(const CInst& inst);
    bool Dares(const CInstOutput& start, CInst& sink) const;

    CSchematicModifier& m_edit;
    std::span<const Kind> m_kinds;
    Manner m_manner;
    CInstCustom& m_cage;
    int m_typed = 1000;
};
