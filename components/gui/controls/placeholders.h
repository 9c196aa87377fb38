/// Components that do nothing themselves.
#pragma once

#include "model/inst.h"

/// "Tooltip Help": its module reads the input, see CInstCustom::GetHelpText.
struct CInstMHelp : CInst {
    using CInst::CInst;
};

/// "GUI Test".
struct CInstGTest : CInst {
    using CInst::CInst;
};
