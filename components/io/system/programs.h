/// Components that start other programs. That can't be undone, so undo starts none either.
#pragma once

#include "model/inst.h"

/// "Shell Execute": runs a program, and waits for it. In spite of the name there is no shell: see SplitCommandLine.
class CInstShellExecute : public CInst {
public:
    using CInst::CInst;

private:
    enum { kPath, kArguments, kRun };

    void L2R_Trigger(int id, int in) override;
    bool CanRelink(int in) const override { return false; }
};

/// "Web URL": opens an address, or a file, as the desktop sees fit.
class CInstWebURL : public CInst {
public:
    using CInst::CInst;

private:
    enum { kUrl, kOpen };

    void L2R_Trigger(int id, int in) override;
    bool CanRelink(int in) const override { return false; }
};
