/// The older way to put the panels of inner modules onto an outer one without links. Wireless links have replaced it.
#pragma once

#include "model/wiring/relay.h"

/// "To Child MGUIs": hands what comes down a view to the front panels of the modules beside it, as they are: not moved,
/// not clipped.
class CInstViewChildren : public CInst {
public:
    using CInst::CInst;

    void L2R_Draw(int id, const DrawRequest& request, int in) override;
    void L2R_MouseEvent(int id, CMouseMsg& message, int in) override;
    bool L2R_HitTest(int id, PointF point, int in) override;
    void L2R_GetGuiInsts(int id, InstList& found, int in) override;

private:
    /// Collected for each request, since modules come and go.
    std::vector<CInstOutput*> ChildViews() const;
};

/// "To Parent MGUI": the way back, from a Module GUI's View input to the nearest "To Child MGUIs" further out.
class CInstViewInParent : public CInstRelay {
public:
    using CInstRelay::CInstRelay;

protected:
    CInstInput* InputBehind(int out) override;
    CInstOutput* OutputBehind(int in) override { return nullptr; }
};
