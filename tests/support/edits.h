#pragma once

#include "editor/editing/schematic_modifier.h"
#include "model/synth.h"

template <class Items>
InstList Pointers(const Items& items)
{
    InstList list;
    for (const auto& item : items)
        list.push_back(&*item);
    return list;
}

/// Of a module and all those in it, outer ones first.
template <class Predicate>
InstList InstsWithin(CInstCustom& outermost, Predicate predicate)
{
    InstList found;
    outermost.ForEachModule([&](CInstCustom& module) {
        std::ranges::copy_if(Pointers(module.Insts()), std::back_inserter(found), predicate);
    });
    return found;
}

inline void TypeInto(CSchematicModifier& edit, CInst& inst, const std::string& text)
{
    const StringArray before = inst.PropGetValues();
    edit.GetSynth().SetCurrentModule(*inst.GetParent());
    const auto work = edit.StartHandWork();
    inst.PropSetValues({text});
    edit.OnEditFinished(inst, before);
}
