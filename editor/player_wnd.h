#pragma once

#include "model/messages/mouse_message.h"
#include "model/schematic_view.h"
#include "platform/window/window.h"

class CInstModStart;
class CSynth;

/// The window onto a schematic. It shows the root module's front panel at a zoom, and hands it the mouse and the keys.
class CSchematicWnd : public WindowContent, public SchematicView {
public:
    /// The size is the panel's at 100 %. The window starts at the user's default zoom.
    explicit CSchematicWnd(Size panelSize);
    ~CSchematicWnd();

    Window& GetWindow() override { return m_window; }

    /// The schematic must outlive the window.
    void Attach(CSynth& synth);

    /// The window follows the panel's size. In full screen it is the other way round, and this zoom waits.
    void SetZoom(float zoom);
    float GetZoom() const { return m_zoom; }
    float GetZoomThatFitsScreen() const { return GetZoomThatFits(m_window.GetLargestSize()); }

    void RedrawAll() override;
    void RedrawInst(const CInst& inst) override;
    void RedrawRect(const Rect& pixels) override;
    void PaintNow() override { m_window.PaintNow(); }
    Size GetSize() const override { return m_window.GetSize(); }
    std::optional<RectF> ToWindow(const CInstCustom& module, const RectF& area) const override;
    Point ToScreen(Point pixel) const override { return m_window.ToScreen(pixel); }
    void ToggleFullScreen() override;
    void OnEditFinished(CInst& inst, const std::vector<std::string>& before, std::shared_ptr<void>) override;
    void OnChangedWithoutUndo() override;

    void OnPaint(Graphics& graphics, const Rect& area) override;
    void OnMouse(const MouseEvent& event) override;
    void OnKey(const KeyEvent& key) override;
    void OnFocusGained() override;

protected:
    bool IsAttached() const { return m_synth != nullptr; }
    virtual void RunKeyCommand(const KeyEvent& key);

private:
    float GetZoomThatFits(Size room) const;
    float GetShownZoom() const;
    Size GetPanelSize(float zoom) const;
    /// Where the panel lies in the window: in the middle.
    Rect GetPanelRect() const;
    /// Null while there is nothing to show.
    CInstModStart* GetGui() const;
    /// In grid squares from the root module's position.
    PointF ToModule(Point pixel) const;

    void OnMouseMove(Point pixel);
    void OnLeftDown(Point pixel);
    void OnLeftUp(Point pixel);
    void OnLeftDoubleClick(Point pixel);
    void OnRightDoubleClick(const MouseEvent& event);
    CMouseMsg MessageAt(Point pixel) const;
    /// Both answer whether a component acted on the message.
    bool SendMouse(MouseCode code, Point pixel);
    bool SendMouseIfOverPanel(MouseCode code, Point pixel);

    const Size m_naturalSize;
    float m_zoom;
    CSynth* m_synth = nullptr;

    bool m_whiteBackground = false;
    bool m_isPainting = false;
    bool m_wasOverPanel = false;

    Window m_window;
};
