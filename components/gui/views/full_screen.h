#pragma once

#include "model/inst.h"
#include "model/schematic_view.h"
#include "model/synth.h"

/// "Full Screen": toggles the player's window. It leaves the editor's alone.
class CInstFullScreen : public CInst {
public:
    using CInst::CInst;

private:
    void L2R_Trigger(int id, int in) override
    {
        if (SchematicView* view = GetSynth().GetView(); view && GetSynth().IsPlayer())
            view->ToggleFullScreen();
    }
};
