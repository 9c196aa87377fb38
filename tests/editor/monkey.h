#pragma once

#include "editor/editing/schematic_modifier.h"

#include <random>

/// Does what a restless user might. Each call is one edit or none, and may throw Refusal.
class Monkey {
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
    int Below(int count) { return m_random() % count; }
    Point Spot() { return {Below(60), Below(60)}; }
    template <class Items>
    auto Any(const Items& items) -> decltype(items[0])
    {
        return items[Below(std::size(items))];
    }

    std::string TextFor(const CInst& inst);
    bool Dares(const CInstOutput& start, CInst& sink) const;

    CSchematicModifier& m_edit;
    std::span<const Kind> m_kinds;
    Manner m_manner;
    std::mt19937 m_random;
    CInstCustom& m_cage;
    int m_typed = 1000;
};
