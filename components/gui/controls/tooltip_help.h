#pragma once

#include "model/inst.h"

/// "Tooltip Help" does nothing itself: its module reads the input, see CInstCustom::GetHelpText.
struct CInstMHelp : CInst {
    using CInst::CInst;
};
