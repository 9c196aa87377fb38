#pragma once

#include "model/wiring/relay.h"

/// A link in a View chain, from input 0 to output 0. Whatever a subclass doesn't override passes through unchanged:
/// painting and the mouse down, wishes to be repainted and questions about the window up.
class CInstDrawBase : public CInstRelay {
public:
    using CInstRelay::CInstRelay;

    /// A changed input shows at the next painting, which others must ask for.
    void L2R_Trigger(int id, int in) override {}
    void AnnounceAtFork(int id, CInstOutput& output) override { CInst::AnnounceAtFork(id, output); }
    void L2R_AnnounceTrigger(int id, int in) override { CInst::L2R_AnnounceTrigger(id, in); }

protected:
    static constexpr int kView = 0;

    CInstInput* InputBehind(int out) override { return out == kView ? &In(kView) : nullptr; }
    CInstOutput* OutputBehind(int in) override { return in == kView ? &Out(kView) : nullptr; }
};
