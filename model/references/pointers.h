#pragma once

#include "model/inst.h"

/// The sources of Pointer connectors, which carry modules.

/// Points at the module that it is in.
class CInstPointer : public CInst {
public:
    using CInst::CInst;

    CInstCustom* R2L_GetInstCustom(int id, int out) override { return GetParent(); }
};

/// Points at the first module of a given label within a given module.
class CInstChild : public CInst {
public:
    using CInst::CInst;

    CInstCustom* R2L_GetInstCustom(int id, int out) override;
};
