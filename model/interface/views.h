#pragma once

#include "model/interface/events.h"

class Region;
struct DrawRequest;

/// Front panels are chains of View links. Painting and the mouse go down them, wishes to be repainted come back up.
/// Points and areas are in grid squares of the view.
class InstViews : public InstEvents {
public:
    virtual void L2R_Draw(int id, const DrawRequest& request, int in) {}
    virtual void L2R_MouseEvent(int id, CMouseMsg& message, int in) {}
    virtual bool L2R_HitTest(int id, PointF point, int in) { return false; }
    virtual std::optional<int> L2R_GetMouseCursor(int id, PointF point, int in) { return {}; }
    virtual void L2R_ViewAreaChanged(int id, int in) {}

    virtual void L2R_GetGuiInsts(int id, InstList& found, int in) {}
    virtual void L2R_GetWirelessOuts(int id, InstList& found, int in) {}

    virtual void R2L_Invalidate(int id, int out) {}
    virtual void R2L_InvalidateArea(int id, const Region& region, int out) {}
    /// The links on the way remember it: only they carry the messages of a drag.
    virtual void R2L_SetMouseCapture(int id, int out) {}
    virtual void R2L_ReleaseMouseCapture(int id, int out) {}

    virtual std::optional<RectF> R2L_GetViewArea(int id, int out) { return {}; }
    /// The window's pixels that show an area of the view.
    virtual std::optional<RectF> R2L_GetWndArea(int id, const RectF& area, int out) { return {}; }
};
