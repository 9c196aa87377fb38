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

inline void TypeInto(CSchematicModifier& edit, CInst& inst, const std::string& text)
{
    const StringArray before = inst.PropGetValues();
    edit.GetSynth().SetCurrentModule(*inst.GetParent());
    edit.OnEditStarted();
    inst.PropSetValues({text});
    edit.OnEditFinished(inst, before);
}
