#pragma once

/// Four mono signals in the four lanes of one stream cost no more than one.

#include "components/dsp/code_text.h"
#include "components/dsp/typed_inputs.h"

struct CInstPack : TypedInputs {
    explicit CInstPack(const Placement& placement) : TypedInputs(placement)
    {
        Recompile(ForEachLane("fld in#[0]; fstp out0[#];"));
    }
};

struct CInstUnpack : TypedInputs {
    explicit CInstUnpack(const Placement& placement) : TypedInputs(placement)
    {
        Recompile(ForEachLane("fld in0[#]; fstp out#[0];"));
    }
};
