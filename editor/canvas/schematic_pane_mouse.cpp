// What the mouse does on a schematic.
#include "editor/canvas/drags.h"
#include "editor/canvas/schematic_pane.h"
#include "editor/window/editor_commands.h"
#include "editor/window/editor_wnd.h"
#include "platform/widgets/popup_menu.h"

using namespace std::chrono_literals;

namespace {

constexpr int kPixelsPerNotch = 60;
constexpr int kEdgeWidth = 20, kFastestEdgeScroll = 24;
constexpr auto kEdgeScrollPeriod = 16ms;
/// On the paper a second right click may follow, which the menu would swallow.
constexpr auto kWaitForSecondClick = 220ms;

const char* HintFor(const Pick& pick)
{
    switch (pick.what) {
    case Pick::Paper:
        return "Double-click to add a component. Drag to select. The wheel scrolls, and with Ctrl it zooms.";
    case Pick::Handle: return "Drag to resize.";
    case Pick::Pin: return "Drag to another pin to link the two.";
    case Pick::PropertiesButton: return "Click to show or hide the properties. With Shift they stay open.";
    case Pick::Control:
        return pick.inst->AsModule() ? "To select or move the module, take it by its frame."
                                     : "Shift+click selects it, and so does a click on its frame.";
    case Pick::ArrowHead: return "Drag to another input, or onto the paper to unlink.";
    case Pick::Bend: return "Drag to move the bend. Double-click to remove it.";
    case Pick::Link: return "Drag to bend the link. Click and press Delete to remove it.";
    case Pick::Body: break;
    }
    return ModuleBehind(*pick.inst) ? "Double-click to look inside. Drag to move. Right-click for more."
                                    : "Drag to move. Right-click for more.";
}

} // namespace

Pick SchematicPane::PickAt(Point pixel) const
{
    return GetBounds().Contains(pixel) ? ::PickAt(m_editor.Module(), GetViewport().ToGrid(pixel), m_selected.Get())
                                       : Pick{};
}

Tip SchematicPane::GetTip(Point pixel)
{
    const Pick pick = PickAt(pixel);
    if (pick.what == Pick::Pin)
        return TipFor(pick.pin);
    return pick.what == Pick::Body ? TipFor(*pick.inst) : Tip{};
}

void SchematicPane::OnMouse(const MouseEvent& event)
{
    const bool wasDragging = IsDragging();
    if (FollowGesture(event)) {
        if (wasDragging && !IsDragging())
            OnHover();
        else if (WantsEdgeScroll() && !m_edgeScroll.IsRunning() &&
                 GetBounds().Inflated(-kEdgeWidth).Contains(m_pointer))
            m_edgeScroll.Start(kEdgeScrollPeriod); // not while it is only coming in from the toolbox
        return;
    }
    if (std::unique_ptr<Drag> scrolling = StartScrolling(event))
        return StartDrag(std::move(scrolling), m_pointer);
    switch (event.action) {
    case MouseAction::Move: return OnHover();
    case MouseAction::LeftDown:
    case MouseAction::LeftDoubleClick: return OnLeftDown(event);
    case MouseAction::LeftUp:
        if (const Pick pick = PickAt(m_pointer); pick.inst && pick.inst->AsModule())
            SendToBody(*pick.inst, MouseCode::LeftUp);
        return;
    case MouseAction::RightDown:
    case MouseAction::RightUp:
    case MouseAction::RightDoubleClick: return OnRightButton(event);
    case MouseAction::Wheel: return OnWheel(event);
    default: return;
    }
}

void SchematicPane::EndGestures()
{
    StagePane::EndGestures();
    m_menuDelay.Stop();
}

void SchematicPane::OnHover()
{
    const Pick pick = PickAt(m_pointer);
    HoverBody(pick.inst && pick.inst->AsModule() ? pick.inst : nullptr);
    m_editor.Hint(GetBounds().Contains(m_pointer) ? HintFor(pick) : "");

    Cursor cursor = Cursor::Arrow;
    if (pick.what == Pick::Control)
        cursor = CursorOverControl(*pick.inst);
    else if (pick.what == Pick::Pin || pick.what == Pick::ArrowHead)
        cursor = Cursor::Cross;
    else if (pick.what == Pick::Handle)
        cursor = Cursor::Resize;
    m_editor.GetWindow().SetCursor(cursor);
}

// The left button

void SchematicPane::OnLeftDown(const MouseEvent& event)
{
    ClosePropertiesBut(PickAt(m_pointer).inst);
    const Pick pick = PickAt(m_pointer);
    const bool shift = event.modifiers.shift;
    if (event.action == MouseAction::LeftDoubleClick && !shift && OnDoubleClick(pick))
        return;
    // Shift is also how a knob is turned finely, so on a panel it belongs to the control.
    if (pick.what == Pick::Control && (!shift || pick.inst->AsModule()))
        return PressBody(*pick.inst, event);

    const PointF at = GetViewport().ToGrid(m_pointer);
    switch (pick.what) {
    case Pick::Paper:
        if (!shift)
            m_selected.Set({});
        return StartDrag(DragBand(m_selected, m_editor.Module(), at), m_pointer);
    case Pick::Handle: return StartDrag(DragSize(m_editor.Modifier(), *pick.inst, at), m_pointer);
    case Pick::Pin: return StartDrag(DragNewLink(m_editor.Modifier(), pick.pin), m_pointer);
    case Pick::PropertiesButton:
        return m_editor.Act([&, &module = *pick.inst->AsModule()] {
            module.Panels().ToggleEditPanel();
            module.Flags().propertiesPinned = shift && module.Panels().Shows(PanelKind::Properties);
        });
    case Pick::Control:
    case Pick::Body:
        Select(pick, shift);
        if (m_selected.Has(*pick.inst))
            StartDrag(DragBodies(m_editor.Modifier(), m_selected, shift ? nullptr : pick.inst, at), m_pointer);
        return;
    case Pick::ArrowHead:
        Select(pick, shift);
        return StartDrag(DragLinkEnd(m_editor.Modifier(), *pick.link), m_pointer);
    case Pick::Bend:
    case Pick::Link: Select(pick, shift); return StartDrag(DragBend(m_editor.Modifier(), pick), m_pointer);
    }
}

bool SchematicPane::OnDoubleClick(const Pick& pick)
{
    if (pick.what == Pick::Paper) {
        m_editor.Tools().StartSearch(GetAim());
    } else if (pick.what == Pick::Body && ModuleBehind(*pick.inst)) {
        m_editor.Act([&] { m_editor.Enter(*pick.inst); });
    } else if (pick.what == Pick::Bend) {
        std::vector<Point> bends = pick.link->BendPoints().All();
        bends.erase(bends.begin() + pick.bend);
        m_editor.Act([&] { m_editor.Modifier().Bend(*pick.link, bends); });
    } else {
        return false;
    }
    return true;
}

void SchematicPane::Select(const Pick& pick, bool toggles)
{
    if (toggles)
        pick.inst ? m_selected.Toggle(*pick.inst) : m_selected.Toggle(*pick.link);
    else if (pick.inst && !m_selected.Has(*pick.inst))
        m_selected.Set({pick.inst});
    else if (pick.link)
        m_selected.Set({}, {pick.link});
}

void SchematicPane::ClosePropertiesBut(const CInst* inUse)
{
    for (const auto& inst : m_editor.Module().Insts()) {
        CInstCustom* module = inst->AsModule();
        if (module && module != inUse && GetAppSettings().autoCloseProperties && !module->Flags().propertiesPinned &&
            module->Panels().Shows(PanelKind::Properties))
            module->Panels().ToggleEditPanel();
    }
}

// The right button

void SchematicPane::OnRightButton(const MouseEvent& event)
{
    const Pick pick = PickAt(m_pointer);
    const MouseCode code = *RightButtonCode(event.action);
    const bool isTaken = pick.what == Pick::Control && pick.inst->AsModule() && ClickBody(*pick.inst, code);

    if (code == MouseCode::RightDoubleClick && pick.what == Pick::Paper && event.modifiers == Modifiers{}) {
        m_menuDelay.Stop();
        ToggleWhitePaper();
    } else if (code != MouseCode::RightUp) {
        m_wantsMenu = !isTaken;
    } else if (std::exchange(m_wantsMenu, false) && !isTaken) {
        pick.what == Pick::Paper ? m_selected.Set({}) : Select(pick, false);
        m_menuDelay.StartOnce(pick.what == Pick::Paper ? kWaitForSecondClick : 0ms);
    }
}

void SchematicPane::ShowContextMenu()
{
    ShowPopupMenu(m_editor.GetWindow(), m_pointer, MakeContextMenu(m_editor));
}

// Scrolling

std::unique_ptr<Drag> SchematicPane::StartScrolling(const MouseEvent& event)
{
    const auto scrollTo = [this](Point origin) { ScrollTo(origin); };
    if (event.action == MouseAction::MiddleDown || (event.IsLeftPress() && m_isPanning)) {
        m_editor.GetWindow().SetCursor(Cursor::Grab);
        return DragPaper(scrollTo, GetViewport().ToGrid(m_pointer));
    }
    if (event.IsLeftPress())
        for (const ScrollBar& bar : GetScrollBars())
            if (bar.Contains(m_pointer))
                return DragScrollBar(scrollTo, bar, m_pointer);
    return nullptr;
}

void SchematicPane::OnWheel(const MouseEvent& event)
{
    const PointF notches = event.wheel;
    if (!event.modifiers.control)
        return ScrollBy(-Rounded((event.modifiers.shift ? PointF{notches.y, notches.x} : notches) * kPixelsPerNotch));
    m_unusedWheel += notches.y; // a touchpad turns by fractions
    if (const int steps = m_unusedWheel; steps != 0) {
        m_unusedWheel -= steps;
        ZoomBy(steps);
    }
}

void SchematicPane::ScrollAtEdge()
{
    if (!WantsEdgeScroll())
        return m_edgeScroll.Stop();
    const Rect calm = GetBounds().Inflated(-kEdgeWidth);
    const auto speed = [](int at, int first, int last) {
        return std::clamp((at - std::clamp(at, first, last)) / 2, -kFastestEdgeScroll, kFastestEdgeScroll);
    };
    if (calm.Contains(m_pointer))
        return;
    // No further than to where the grid starts: a pin in its first columns would slip away from the pointer.
    const auto [x, y] = GetViewport().origin;
    ScrollBy({std::max(speed(m_pointer.x, calm.x, calm.Right()), std::min(-x, 0)),
              std::max(speed(m_pointer.y, calm.y, calm.Bottom()), std::min(-y, 0))});
}
