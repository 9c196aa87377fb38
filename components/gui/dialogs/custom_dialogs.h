/// The components that open windows whose contents are the schematic's.
#pragma once

#include "model/inst.h"
#include "platform/widgets/html_window.h"

class Window;

/// "Custom Dialog": a modal window that is all one view, painted and clicked like a front panel.
class CInstCustomDlg : public CInst {
public:
    using CInst::CInst;

private:
    class CVLCustomDlg;
    enum { kWidth, kHeight, kStep, kShow, kHide };

    void L2R_Trigger(int id, int in) override;
    bool CanRelink(int in) const override { return in != kShow && in != kHide; }
    void Unregister() override;

    std::optional<RectF> R2L_GetWndArea(int id, const RectF& area, int out) override;
    void R2L_Invalidate(int id, int out) override;
    void R2L_InvalidateArea(int id, const Region& region, int out) override { R2L_Invalidate(id, out); }

    Size GetWindowSize(int id) const;

    std::vector<Window*> m_open; ///< the innermost last
};

/// "DHtml Dialog": a window beside the schematic that shows a page.
class CInstDHtmlDialog : public CInst {
public:
    using CInst::CInst;

private:
    enum { kPage, kShow };

    void L2R_Trigger(int id, int in) override;
    bool CanRelink(int in) const override { return in != kShow; }
    void Unregister() override { m_window.reset(); }

    std::optional<HtmlWindow> m_window;
};
