#pragma once

#include "editor/editing/clipping.h"

/// What comes of copying a component and pasting it where it is.
inline CInst& PastedCopy(CInst& inst)
{
    return *PasteClipping(*inst.GetParent(), MakeClipping({&inst}), inst.GetPos()).front();
}
