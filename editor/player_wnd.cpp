#include "editor/player_wnd.h"

#include "engine/devices/devices.h"
#include "engine/devices/midi/pc_keyboard.h"
#include "engine/devices/midi/synth_midi.h"
#include "model/editing/user_edit.h"
#include "model/messages/draw_request.h"
#include "model/module/module.h"
#include "model/panel/left_button.h"
#include "model/panel/module_gui.h"
#include "model/synth.h"
#include "platform/drawing/graphics.h"
#include "platform/files/settings.h"

#include <cmath>

namespace {

/// No side of a window gets longer, whatever a file or a setting asks for.
constexpr int kLongestSide = 5'000;

} // namespace

CSchematicWnd::CSchematicWnd(Size panelSize) : m_naturalSize(panelSize), m_window(*this, {1, 1})
{
    SetZoom(GetAppSettings().defaultZoom);
}

CSchematicWnd::~CSchematicWnd()
{
    m_window.Close();
    if (m_synth)
        m_synth->SetView(nullptr);
}

void CSchematicWnd::Attach(CSynth& synth)
{
    m_synth = &synth;
    synth.SetView(this);
    RedrawAll();
}

// Where the panel is

void CSchematicWnd::SetZoom(float zoom)
{
    m_zoom = std::min(zoom, GetZoomThatFits({kLongestSide, kLongestSide}));
    m_window.SetSize(GetPanelSize(m_zoom));
    RedrawAll();
}

void CSchematicWnd::ToggleFullScreen()
{
    if (!m_isPainting) // each switch paints again, so one that is set off by painting would never end
        m_window.SetFullScreen(!m_window.IsFullScreen());
}

float CSchematicWnd::GetZoomThatFits(Size room) const
{
    return kNaturalZoom * std::min(float(room.width) / m_naturalSize.width, float(room.height) / m_naturalSize.height);
}

float CSchematicWnd::GetShownZoom() const
{
    return m_window.IsFullScreen() ? GetZoomThatFits(m_window.GetSize()) : m_zoom;
}

Size CSchematicWnd::GetPanelSize(float zoom) const
{
    // Rounded down: where the panel ends within the last row or column, a scaled display shows a light line.
    constexpr float kHair = 0.01f; // a zoom that was made to fit 800 can come to 799.9999
    const auto scale = [&](int side) { return std::max<int>(side * zoom / kNaturalZoom + kHair, 1); };
    return {scale(m_naturalSize.width), scale(m_naturalSize.height)};
}

Rect CSchematicWnd::GetPanelRect() const
{
    const Size window = m_window.GetSize();
    const Size panel = GetPanelSize(GetShownZoom());
    return {(window.width - panel.width) / 2, (window.height - panel.height) / 2, panel.width, panel.height};
}

CInstModStart* CSchematicWnd::GetGui() const
{
    return m_synth ? m_synth->Root().Panels().Current() : nullptr;
}

std::optional<RectF> CSchematicWnd::ToWindow(const CInstCustom& module, const RectF& area) const
{
    if (!GetGui() || &module != &m_synth->Root())
        return std::nullopt;
    return area.Moved(-GetGui()->GetArea().TopLeft()).Scaled(GetShownZoom()).Moved(ToPointF(GetPanelRect().TopLeft()));
}

PointF CSchematicWnd::ToModule(Point pixel) const
{
    return ToPointF(pixel - GetPanelRect().TopLeft()) / GetShownZoom() + GetGui()->GetArea().TopLeft();
}

// What is changed by hand

void CSchematicWnd::OnEditFinished(CInst& inst, const std::vector<std::string>& before, std::shared_ptr<void>)
{
    if (inst.PropGetValues() != before)
        OnChangedWithoutUndo();
}

void CSchematicWnd::OnChangedWithoutUndo()
{
    m_synth->SetModified(true);
}

// Drawing

void CSchematicWnd::RedrawAll()
{
    m_window.Invalidate();
}

void CSchematicWnd::RedrawInst(const CInst& inst)
{
    if (m_synth && &inst == &m_synth->Root()) // no other component's body is in sight
        RedrawAll();
}

void CSchematicWnd::RedrawRect(const Rect& pixels)
{
    m_window.Invalidate(pixels);
}

void CSchematicWnd::OnPaint(Graphics& graphics, const Rect& area)
{
    const ScopedValue painting(m_isPainting, true);
    const RectF panel = ToRectF(GetPanelRect());

    graphics.Clear(kWindowColour);
    {
        // Within the window a panel's own background covers only half of its first row and column, so ours stays out of
        // them.
        const Graphics::SavedState saved(graphics);
        graphics.Clip(panel.Intersected(panel.Moved({panel.x > 0 ? 1.0f : 0.0f, panel.y > 0 ? 1.0f : 0.0f})));
        graphics.Clear(m_whiteBackground ? kWhite : kPanelBackground);
    }
    if (CInstModStart* gui = GetGui()) {
        graphics.Clip(panel);
        gui->DrawPanel(
            {.graphics = graphics, .zoom = GetShownZoom(), .origin = -panel.TopLeft(), .yieldsToMidi = true});
    }
}

// The mouse

void CSchematicWnd::OnMouse(const MouseEvent& event)
{
    switch (event.action) {
    case MouseAction::Move: OnMouseMove(event.point); break;
    case MouseAction::LeftDown: OnLeftDown(event.point); break;
    case MouseAction::LeftUp: OnLeftUp(event.point); break;
    case MouseAction::LeftDoubleClick: OnLeftDoubleClick(event.point); break;
    case MouseAction::RightDown: SendMouseIfOverPanel(MouseCode::RightDown, event.point); break;
    case MouseAction::RightUp: SendMouseIfOverPanel(MouseCode::RightUp, event.point); break;
    case MouseAction::RightDoubleClick: OnRightDoubleClick(event); break;
    default: break;
    }
}

void CSchematicWnd::OnMouseMove(Point pixel)
{
    if (GetGui() && m_synth->Service<LeftButton>().Move(MessageAt(pixel)))
        return;
    // The first move beyond the panel still reaches it, so that what is lit under the pointer goes out.
    const bool isOverPanel = GetPanelRect().Contains(pixel);
    if (std::exchange(m_wasOverPanel, isOverPanel) || isOverPanel)
        SendMouse(MouseCode::Move, pixel);

    Cursor cursor = Cursor::Arrow;
    if (isOverPanel && GetGui() && m_synth->Root().IsClickArea(ToModule(pixel)))
        cursor = m_synth->Root().HitTestEdit(ToModule(pixel)) == BodyCursor::kText ? Cursor::Text : Cursor::Hand;
    m_window.SetCursor(cursor);
}

void CSchematicWnd::OnLeftDown(Point pixel)
{
    if (!GetGui() || !GetPanelRect().Contains(pixel))
        return;
    if (m_synth->Root().IsClickArea(ToModule(pixel)))
        m_synth->Service<LeftButton>().Press(m_synth->Root(), MessageAt(pixel));
    else
        SendMouse(MouseCode::LeftDown, pixel);
}

void CSchematicWnd::OnLeftUp(Point pixel)
{
    if (GetGui() && !m_synth->Service<LeftButton>().Release(MessageAt(pixel)))
        SendMouseIfOverPanel(MouseCode::LeftUp, pixel);
}

void CSchematicWnd::OnLeftDoubleClick(Point pixel)
{
    // To a piano key, a button or a fader it is just another press, which must not be lost for being quick.
    if (!SendMouseIfOverPanel(MouseCode::LeftDoubleClick, pixel))
        OnLeftDown(pixel);
}

void CSchematicWnd::OnRightDoubleClick(const MouseEvent& event)
{
    if (!SendMouseIfOverPanel(MouseCode::RightDoubleClick, event.point) && event.modifiers == Modifiers{}) {
        m_whiteBackground = !m_whiteBackground;
        RedrawAll();
    }
}

bool CSchematicWnd::SendMouseIfOverPanel(MouseCode code, Point pixel)
{
    return GetPanelRect().Contains(pixel) && SendMouse(code, pixel);
}

bool CSchematicWnd::SendMouse(MouseCode code, Point pixel)
{
    if (!GetGui())
        return false;
    CMouseMsg message = MessageAt(pixel);
    message.code = code;
    m_synth->Root().OnSchematicClick(message);
    return message.handled;
}

CMouseMsg CSchematicWnd::MessageAt(Point pixel) const
{
    const PointF point = ToModule(pixel) + ToPointF(m_synth->Root().GetPos());
    return {.point = point, .panelPoint = point, .pixel = pixel, .pixelScale = GetShownZoom()};
}

// The keyboard

void CSchematicWnd::OnKey(const KeyEvent& key)
{
    if (!m_synth)
        return;
    PcKeyboard& keyboard = m_synth->Service<PcKeyboard>();
    key.isDown ? keyboard.OnPcKeyDown(key) : keyboard.OnPcKeyUp(key);
    if (!key.wasDown)
        RunKeyCommand(key);
}

void CSchematicWnd::RunKeyCommand(const KeyEvent& key)
{
    if (key.virtualKey == VirtualKey::kF11 || (key.virtualKey == VirtualKey::kEscape && m_window.IsFullScreen()))
        ToggleFullScreen();
    else if (key.virtualKey == 'K' && key.modifiers == Modifiers{.control = true})
        m_synth->Service<SynthMidi>().ToggleFirstMidiInDevice();
}

void CSchematicWnd::OnFocusGained()
{
    if (m_synth)
        TakeDevices(*m_synth);
}
