#pragma once

/// Components that old schematics may hold, and that do nothing.

#include "engine/streams/dialect_component.h"

/// A schematic takes one of each: see CInstCustom::RefusesSecond.
struct CInstLeftOut : CInst {
    using CInst::CInst;
};

struct CInstRightOut : CInst {
    using CInst::CInst;
};

/// "GUI Test".
struct CInstGTest : CInst {
    using CInst::CInst;
};

/// Its outputs are 0.
struct CInstDCounter : CInstDynBase2 {
    using CInstDynBase2::CInstDynBase2;
};

/// It has slots and no code.
struct CInstMonoTest : CInstDynBase {
    explicit CInstMonoTest(const Placement& placement) : CInstDynBase(placement)
    {
        AddFloatDecl("one", 1);
        AddFloatDecl("var", 0);
        AddFloatDecl("freq", 0);
    }
};
