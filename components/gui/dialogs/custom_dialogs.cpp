#include "components/gui/dialogs/custom_dialogs.h"

#include "model/editing/field_frame.h"
#include "model/editing/user_edit.h"
#include "model/messages/draw_request.h"
#include "model/messages/mouse_message.h"
#include "model/panel/left_button.h"
#include "model/schematic_view.h"
#include "model/synth.h"
#include "model/wiring/journey.h"
#include "platform/drawing/graphics.h"
#include "platform/widgets/dialogs.h"
#include "platform/widgets/in_place_editor.h"
#include "platform/window/window.h"

namespace {

/// In grid squares.
constexpr SizeF kUsualSize{60, 40};

} // namespace

class CInstCustomDlg::CVLCustomDlg : public WindowContent {
public:
    CVLCustomDlg(CInst& owner, Size size) : m_owner(owner), m_window(*this, size)
    {
        m_window.SetTitle(owner.GetLabel().empty() ? owner.GetName() : owner.GetLabel());
    }

    Window& GetWindow() { return m_window; }

private:
    void OnPaint(Graphics& graphics, const Rect&) override
    {
        graphics.Clear(kPanelBackground);
        m_owner.Out(0).Draw(m_owner.NewTriggerId(), {graphics, kNaturalZoom});
    }

    void OnMouse(const MouseEvent& event) override
    {
        const PointF point = ToPointF(event.point) / kNaturalZoom;
        const bool isOnControl = m_owner.Out(0).HitTest(m_owner.NewTriggerId(), point);
        CMouseMsg message{.point = point, .panelPoint = point, .pixel = event.point, .panelOwner = &m_owner};
        LeftButton& button = m_owner.GetSynth().Service<LeftButton>();
        switch (event.action) {
        case MouseAction::LeftDown:
        case MouseAction::LeftDoubleClick:
            if (isOnControl)
                return void(button.Press([this](CMouseMsg& each) { SendWhileDown(each); }, message));
            message.code = MouseCode::LeftDown;
            break;
        case MouseAction::LeftUp:
            if (button.Release(message))
                return;
            message.code = MouseCode::LeftUp;
            break;
        case MouseAction::Move:
            m_window.SetCursor(isOnControl ? Cursor::Hand : Cursor::Arrow);
            if (button.Move(message))
                return;
            break;
        default: return;
        }
        Send(message);
    }

    void Send(CMouseMsg& message) { m_owner.Out(0).MouseEvent(m_owner.NewTriggerId(), message); }
    void SendWhileDown(CMouseMsg& message)
    {
        if (message.code != MouseCode::LeftUp) // the end of a drag is nothing else here
            Send(message);
    }

    void OnKey(const KeyEvent& key) override
    {
        if (key.virtualKey == VirtualKey::kEscape && key.isDown)
            m_window.Close();
    }

    CInst& m_owner;
    Window m_window;
};

Size CInstCustomDlg::GetWindowSize(int id) const
{
    const auto pixels = [&](int in, float usual) {
        return static_cast<int>(kNaturalZoom * (In(in).IsLinked() ? SaneSide(In(in).GetFloat(id)) : usual));
    };
    return {pixels(kWidth, kUsualSize.width), pixels(kHeight, kUsualSize.height)};
}

void CInstCustomDlg::L2R_Trigger(int id, int in)
{
    if (in == kHide && !m_open.empty())
        m_open.back()->Close();
    Window* parent = GetDialogParent(GetSynth());
    if (in != kShow || !IsLive() || !parent) // none while a host waits for its plug-in to load
        return;
    CVLCustomDlg dialog(*this, GetWindowSize(id));
    const ScopedValue innermost(GetSynth().Service<OpenDialog>().window, &dialog.GetWindow());
    m_open.push_back(&dialog.GetWindow());
    const Journey::Pause pause;
    RunModal(parent, dialog.GetWindow());
    EndInPlaceEdit();
    m_open.pop_back();
}

void CInstCustomDlg::Unregister()
{
    for (Window* window : m_open)
        window->Close();
}

std::optional<RectF> CInstCustomDlg::R2L_GetWndArea(int, const RectF& area, int)
{
    return area.Scaled(kNaturalZoom);
}

void CInstCustomDlg::R2L_Invalidate(int, int)
{
    for (Window* window : m_open)
        window->Invalidate();
}

void CInstDHtmlDialog::L2R_Trigger(int id, int in)
{
    if (in != kShow || !IsLive())
        return;
    if (!m_window)
        m_window.emplace();
    m_window->Show(In(kPage).GetString(id));
}
