#include "editor/window/editor_wnd.h"

#include "editor/window/editor_commands.h"
#include "editor/window/look.h"
#include "engine/devices/devices.h"
#include "engine/devices/midi/pc_keyboard.h"
#include "model/references/reference.h"
#include "model/wiring/journey.h"
#include "platform/text/text.h"
#include "platform/threads/ui_thread.h"
#include "platform/widgets/in_place_editor.h"

namespace {

constexpr Size kSmallestSize{720, 420};
constexpr int kStatusHeight = 26, kStatusMargin = 10, kRoomForFigures = 190;

} // namespace

void Pane::Invalidate() const
{
    m_editor.GetWindow().Invalidate(m_bounds);
}

CInstCustom* ModuleBehind(CInst& inst)
{
    const auto* reference = dynamic_cast<CInstReference*>(&inst);
    return reference ? reference->GetReferencedModule() : inst.AsModule();
}

EditorWnd::EditorWnd(CSchematicModifier& modifier) : m_modifier(&modifier), m_window(*this, kFirstSize)
{
    m_window.LetUserResize(kSmallestSize);
    EditorWnd::OnResize();
    Synth().SetView(this);
}

EditorWnd::~EditorWnd()
{
    EndGestures();
    m_window.Close();
    Synth().SetView(nullptr);
}

void EditorWnd::Attach(CSchematicModifier& modifier)
{
    EndGestures();
    m_toolbox.ForgetAim();
    SetFace(Face::Schematic);
    Synth().SetView(nullptr);
    m_modifier = &modifier;
    Synth().SetView(this);
    m_schematic.Selected().Set({});
    RedrawAll();
}

// Acts

void EditorWnd::EndGestures()
{
    EndInPlaceEdit();
    Stage().EndGestures();
    m_tooltip.Hide();
}

void EditorWnd::Act(const std::function<void()>& act)
{
    if (Journey::IsAnyOnStack()) // a component has turned the event loop in the middle of an event
        return;
    EndGestures();
    Warn({});
    try {
        act();
    } catch (const Refusal& refusal) {
        Warn(refusal.what());
    }
    if (IsLayingOut() && !m_panel.GetGui()) // it has just gone
        SetFace(Face::Schematic);
    RedrawAll();
    OnActed();
}

void EditorWnd::OnEditFinished(CInst& inst, const StringArray& before, std::shared_ptr<void> work)
{
    m_modifier->OnEditFinished(inst, before);
    work.reset(); // so that it is recorded, unless it goes on
    RedrawAll();  // its connectors may be others now
    OnActed();
}

void EditorWnd::OnChangedWithoutUndo()
{
    m_modifier->OnChangedWithoutUndo();
    OnActed();
}

void EditorWnd::Show(CInstCustom& module, const InstList& changed)
{
    if (CInstCustom& left = Module(); &module != &left) {
        SetFace(Face::Schematic);
        Synth().SetCurrentModule(module);
        m_schematic.Selected().Set(left.GetParent() == &module ? InstList{&left} : InstList{});
    }
    if (m_face == Face::Schematic)
        m_schematic.BringIntoSight(changed);
}

void EditorWnd::Enter(CInst& inst)
{
    CInstCustom* module = ModuleBehind(inst);
    if (!module)
        return;
    if (module->Flags().locked && !GetAppSettings().advancedMode)
        throw Refusal("This module is locked. It opens only in Advanced Mode.");
    Show(*module);
    if (auto* reference = dynamic_cast<CInstReference*>(&inst))
        Synth().OpenModule(*reference);
}

void EditorWnd::SetFace(Face face)
{
    if (m_face == Face::PropertiesLayout && Module().Panels().Shows(PanelKind::Properties))
        Module().Panels().ToggleEditPanel();
    if (face >= Face::Layout)
        m_panel.ProvidePanel(face == Face::Layout ? PanelKind::Front : PanelKind::Properties);
    m_face = face;
    m_hovered = m_pressed = nullptr;
    Module().Panels().SetBeingEdited(IsLayingOut());
    const std::string inItsBox =
        Module().GetParent() ? " By its edges or a free spot, place it in the module's box." : "";
    const std::string missing = face == Face::Layout ? m_panel.DescribeMissingControls() : "";
    Hint(IsLayingOut() ? missing + "Drag the controls to their places, and the corner to the panel's size." + inItsBox
                       : "");
}

// The status line

void EditorWnd::Hint(std::string text)
{
    if (std::exchange(m_hint, text) != text)
        InvalidateStatusLine();
}

void EditorWnd::Warn(std::string text)
{
    if (std::exchange(m_warning, text) != text)
        InvalidateStatusLine();
}

void EditorWnd::SetSoundStatus(std::string text)
{
    if (std::exchange(m_soundStatus, text) != text)
        InvalidateStatusLine();
}

Rect EditorWnd::GetStatusLine() const
{
    return {0, GetSize().height - kStatusHeight, GetSize().width, kStatusHeight};
}

void EditorWnd::PaintStatusLine(Graphics& graphics)
{
    const Font font{"Arial", 12};
    graphics.Clear(kWindowColour);
    RectF line = ToRectF(GetStatusLine()).Moved({kStatusMargin, 0});
    line.width -= 2 * kStatusMargin;
    graphics.DrawString(
        Format("%s      %.0f %%", m_soundStatus.c_str(), 100 * Stage().GetViewport().zoom / kNaturalZoom), font,
        look::kDimText, line, {Alignment::Far, Alignment::Centre});
    line.width -= kRoomForFigures;
    graphics.DrawString(m_warning.empty() ? m_hint : m_warning, font,
                        m_warning.empty() ? look::kDimText : look::kWarning, line, look::kOneLine);
}

// Drawing

void EditorWnd::OnResize()
{
    const Size size = GetSize();
    const int bottom = size.height - kStatusHeight;
    m_toolbox.SetBounds({0, 0, Toolbox::kWidth, bottom});
    m_navigator.SetBounds(Rect::FromEdges(Toolbox::kWidth, 0, size.width, Navigator::kHeight));
    m_schematic.SetBounds(Rect::FromEdges(Toolbox::kWidth, Navigator::kHeight, size.width, bottom));
    m_panel.SetBounds(m_schematic.GetBounds());
}

void EditorWnd::ToggleFullScreen()
{
    if (!m_isPainting) // each switch paints again, so one that is set off by painting would never end
        m_window.SetFullScreen(!m_window.IsFullScreen());
}

void EditorWnd::RedrawAll()
{
    m_schematic.RedrawAll();
    m_window.Invalidate();
}

void EditorWnd::RedrawInst(const CInst& inst)
{
    if (m_face != Face::Schematic && &inst == &Module())
        m_panel.Invalidate();
    else if (m_face == Face::Schematic && inst.GetParent() == &Module())
        m_schematic.Redraw(inst);
}

void EditorWnd::RedrawRect(const Rect& pixels)
{
    if (m_face == Face::Schematic)
        m_schematic.Redraw(pixels);
    else
        m_window.Invalidate(pixels.Intersected(m_panel.GetBounds()));
}

void EditorWnd::UpdateNavigator()
{
    m_navigator.Invalidate();
}

std::optional<RectF> EditorWnd::ToWindow(const CInstCustom& module, const RectF& area) const
{
    if (m_face == Face::Schematic || &module != &Module())
        return BodyToWindow(module, area);
    return m_panel.GetViewport().ToPixels(area.Moved(ToPointF(module.GetPos())));
}

std::optional<RectF> EditorWnd::BodyToWindow(const CInst& inst, const RectF& area) const
{
    if (m_face != Face::Schematic || inst.GetParent() != &Module())
        return std::nullopt;
    return m_schematic.GetViewport().ToPixels(area.Moved(ToPointF(inst.GetPos())));
}

void EditorWnd::OnPaint(Graphics& graphics, const Rect& area)
{
    const ScopedValue painting(m_isPainting, true);
    const auto paintWithin = [&](const Rect& bounds, const auto& paint) {
        if (bounds.Intersected(area).IsEmpty())
            return;
        const Graphics::SavedState saved(graphics);
        graphics.Clip(ToRectF(bounds));
        paint();
    };
    for (Pane* pane : Panes())
        paintWithin(pane->GetBounds(), [&] { pane->Paint(graphics); });
    paintWithin(GetStatusLine(), [&] { PaintStatusLine(graphics); });
    m_tooltip.Paint(graphics);
}

// The mouse and the keys

void EditorWnd::OnFocusGained()
{
    TakeDevices(Synth());
    m_modifier->Devices().TryAgain();
}

void EditorWnd::OnMouse(const MouseEvent& event)
{
    Pane* under = nullptr;
    for (Pane* pane : Panes())
        if (pane->GetBounds().Contains(event.point))
            under = pane;
    if (under != &m_toolbox)
        m_toolbox.ForgetAim();

    if (event.IsPress()) {
        Warn({});
        m_pressed = m_pressed ? m_pressed : under;
    }
    // A drag from the toolbox belongs to the stage.
    Pane* const target = Stage().IsDragging() ? &Stage() : m_pressed ? m_pressed : under;
    if (event.IsRelease())
        m_pressed = nullptr;

    if (Pane* left = std::exchange(m_hovered, target); left && left != target) {
        left->OnMouse({MouseAction::Move, event.point, event.modifiers});
        m_window.SetCursor(Cursor::Arrow);
    }
    if (event.action == MouseAction::Move && target && !m_pressed)
        m_tooltip.Offer(target->GetTip(event.point), event.point);
    else
        m_tooltip.Hide();
    if (target)
        target->OnMouse(event);
}

void EditorWnd::OnKey(const KeyEvent& key)
{
    m_tooltip.Hide();
    PcKeyboard& keyboard = Synth().Service<PcKeyboard>();
    // As from a MIDI port, a note is no part of an edit that is under way: undo would bring back that it sounds.
    BackgroundListener::Run([&] { key.isDown ? keyboard.OnPcKeyDown(key) : keyboard.OnPcKeyUp(key); });

    if (key.virtualKey == VirtualKey::kSpace)
        m_schematic.SetPanning(key.isDown);
    else if (key.isDown && key.virtualKey == VirtualKey::kEscape && Stage().IsDragging())
        Stage().EndGestures();
    else if (key.isDown)
        RunKey(key);
}

Commands EditorWnd::GetKeyCommands()
{
    Commands all;
    for (const auto make : {MakeEditCommands, MakeViewCommands, MakeModuleCommands, MakeKeyCommands})
        std::ranges::move(make(*this), std::back_inserter(all));
    return all;
}

void EditorWnd::RunKey(const KeyEvent& key)
{
    for (const Command& command : GetKeyCommands())
        if (command.HasKey(key) && command.IsEnabled())
            return Act(command.run);
}
