#include "editor/canvas/panel_pane.h"

#include "editor/editing/panel_places.h"
#include "editor/window/editor_commands.h"
#include "editor/window/editor_wnd.h"
#include "editor/window/look.h"
#include "model/messages/draw_request.h"
#include "model/panel/module_gui.h"
#include "model/properties/property_rows.h"
#include "model/wireless/wireless_in.h"
#include "model/wireless/wireless_out.h"
#include "platform/widgets/popup_menu.h"

namespace {

constexpr int kMargin = 24, kHandleRadius = 6, kGripRadius = 4;
constexpr Colour kBox{0xFF50545A};

/// An outline that follows the pointer by whole squares.
class OutlineDrag final : public Drag {
public:
    /// `outline` says where it is after the pointer has gone so far.
    OutlineDrag(PointF at, std::function<RectF(PointF by)> outline, std::function<void(const RectF& outline)> finish)
        : m_start(at), m_outline(std::move(outline)), m_finish(std::move(finish))
    {
    }

    void Move(PointF to, const Viewport& viewport) override { m_by = ToPointF(Rounded(to - m_start)); }
    void Finish() override { m_finish(m_outline(m_by)); }

    void Draw(Graphics& graphics, const Viewport& viewport) override
    {
        const RectF pixels = viewport.ToPixels(m_outline(m_by));
        graphics.FillRectangle(look::kAccent.WithAlpha(60), pixels);
        graphics.DrawRectangle({look::kAccent, 2}, pixels);
    }

private:
    PointF m_start, m_by;
    std::function<RectF(PointF)> m_outline;
    std::function<void(const RectF&)> m_finish;
};

constexpr Edge kEdges[] = {Edge::Left, Edge::Top, Edge::Right, Edge::Bottom};

PointF MiddleOf(const RectF& area, Edge edge)
{
    const auto [x, y] = area.Centre();
    const PointF middles[] = {{area.x, y}, {x, area.y}, {area.Right(), y}, {x, area.Bottom()}};
    return middles[static_cast<int>(edge)];
}

/// It stays within the room, and a square short of the opposite edge.
RectF WithEdgeMoved(const RectF& area, Edge edge, PointF by, const RectF& room)
{
    float left = area.x, top = area.y, right = area.Right(), bottom = area.Bottom();
    switch (edge) {
    case Edge::Left: left = std::min(std::max(left + by.x, room.x), right - 1); break;
    case Edge::Top: top = std::min(std::max(top + by.y, room.y), bottom - 1); break;
    case Edge::Right: right = std::max(std::min(right + by.x, room.Right()), left + 1); break;
    case Edge::Bottom: bottom = std::max(std::min(bottom + by.y, room.Bottom()), top + 1); break;
    }
    return {left, top, right - left, bottom - top};
}

RectF MovedWithin(const RectF& area, PointF by, const RectF& room)
{
    return area.Moved({std::max(std::min(by.x, room.Right() - area.Right()), room.x - area.x),
                       std::max(std::min(by.y, room.Bottom() - area.Bottom()), room.y - area.y)});
}

} // namespace

// What is on the panel

CInstModStart* PanelPane::GetGui() const
{
    const ModulePanels& panels = m_editor.Module().Panels();
    if (m_editor.GetFace() == EditorWnd::Face::PropertiesLayout)
        return panels.GetGui(PanelKind::Properties);
    return panels.Shows(PanelKind::Front) ? panels.Current() : panels.GetGui(PanelKind::Front);
}

std::vector<CInstGuiObject*> PanelPane::GetControls() const
{
    return GetGui() ? ControlsOn(*GetGui()) : std::vector<CInstGuiObject*>{};
}

CInstGuiObject* PanelPane::GetSelected() const
{
    const auto controls = GetControls();
    const auto found = std::ranges::find(controls, m_selected.Get());
    return found == controls.end() ? nullptr : *found;
}

CInstWirelessIn* PanelPane::GetSelectedFeed() const
{
    const CInstWirelessOut* out = GetSelected() ? GetGui()->GetWirelessOut() : nullptr;
    for (CInstWirelessIn* in : out ? out->MatchedIns() : CInstWirelessOut::Ins{})
        if (in->HasGuiInstDownstream(*GetSelected()))
            return in;
    return nullptr;
}

std::string PanelPane::DescribeMissingControls() const
{
    const auto shown = GetControls();
    bool isOneHidden = false;
    for (const auto& inst : m_editor.Module().Insts()) {
        const CInstModStart* gui = inst->AsModule() ? inst->AsModule()->Panels().GetGui(PanelKind::Front) : nullptr;
        if (gui && !gui->In(0).IsLinked())
            return "A control shows here only if its Module GUI has a Wireless Input. ";
        isOneHidden |= gui && std::ranges::count(shown, gui) == 0;
    }
    return isOneHidden && GetGui() && !GetGui()->GetWirelessOut()
               ? "The modules' controls show here only if the Module GUI beside them has a Wireless Output. "
               : "";
}

RectF PanelPane::GetPanelArea() const
{
    return GetGui() ? GetGui()->GetArea().Moved(ToPointF(m_editor.Module().GetPos())) : kFirstPanel;
}

std::optional<RectF> PanelPane::GetBox() const
{
    if (!GetGui() || !m_editor.Module().GetParent() || !m_editor.IsLayingOut())
        return {};
    const Size box = GetGui()->Layout().GetBox();
    return ToRectF(Rect{-1, 0, box.width, box.height}.Moved(m_editor.Module().GetPos()));
}

RectF PanelPane::AreaOf(const CInstGuiObject& control) const
{
    return control.GetGuiArea().Moved(GetPanelArea().TopLeft());
}

Viewport PanelPane::GetViewport() const
{
    const RectF panel = GetBox().value_or(GetPanelArea());
    const Rect room = GetBounds().Inflated(-kMargin);
    const float zoom = std::min({m_zoom, room.width / panel.width, room.height / panel.height});
    return {GetBounds(), zoom, Rounded(panel.Centre() * zoom) - (GetBounds().Centre() - GetBounds().TopLeft())};
}

// Edits

void PanelPane::ProvidePanel(PanelKind kind)
{
    ModulePanels& panels = m_editor.Module().Panels();
    if (!panels.GetGui(kind)) {
        if (kind == PanelKind::Properties)
            throw Refusal("There is no properties panel yet: Automatic Properties Panel in the Module menu adds one.");
        if (!panels.CanToggleWiring(kind))
            throw Refusal("This module is locked.");
        m_editor.Modifier().EditWithCopies("Add Panel", m_editor.Module(), [](CInst& inst) {
            inst.AsModule()->Panels().EnableWiring(PanelKind::Front);
            MakeRoomForControls(*inst.AsModule(), kFirstPanel.GetSize()); // room to draw in
        });
    }
    if (kind == PanelKind::Properties && !panels.Shows(kind)) // there are rows only while it is open
        panels.ToggleEditPanel();
}

void PanelPane::MoveSelected(Point by)
{
    if (CInstGuiObject* control = GetSelected())
        m_editor.Modifier().Edit("Lay Out", m_editor.Module(), *control, [&](CInst& each) {
            static_cast<CInstGuiObject&>(each).MoveViewBy(ToPointF(by));
            each.GetSynth().Service<PropertyRows>().KeepLayouts();
        });
}

// The picture

void PanelPane::Paint(Graphics& graphics)
{
    graphics.Clear(look::kWell);
    if (GetGui())
        DrawPanel(graphics);
    else
        graphics.DrawString("This module has no panel yet. Lay Out gives it one, with the controls that it holds. " +
                                DescribeMissingControls(),
                            {"Arial", 18}, look::kDimText, ToRectF(GetBounds()), kCentredText);
    DrawDrag(graphics);
}

void PanelPane::DrawPanel(Graphics& graphics) const
{
    const Viewport viewport = GetViewport();
    const RectF panel = viewport.ToPixels(GetPanelArea());
    if (const std::optional<RectF> box = GetBox())
        graphics.FillRectangle(kBox, look::Sharp(Enclosing(viewport.ToPixels(*box))));
    // A panel's own background covers its outermost rows and columns only in part, so ours stays out of them.
    graphics.FillRectangle(kPanelBackground, panel.Inflated(-1));
    GetGui()->DrawPanel({.graphics = graphics, .zoom = viewport.zoom, .origin = -panel.TopLeft()});
    if (m_editor.IsLayingOut())
        DrawLayout(graphics);
}

void PanelPane::DrawLayout(Graphics& graphics) const
{
    const Viewport viewport = GetViewport();
    for (const CInstGuiObject* control : GetControls())
        graphics.DrawRectangle({look::kAccent.WithAlpha(170), 1, DashStyle::Dash}, viewport.ToPixels(AreaOf(*control)));
    if (const CInstWirelessIn* feed = GetSelectedFeed()) // all that moves with it in the order
        for (const RectF& fed : feed->CollectGuiRects())
            graphics.FillRectangle(look::kAccent.WithAlpha(40), viewport.ToPixels(fed.Moved(GetPanelArea().TopLeft())));
    if (const CInstGuiObject* selected = GetSelected())
        graphics.DrawRectangle({look::kAccent, 2}, viewport.ToPixels(AreaOf(*selected)));

    const RectF panel = viewport.ToPixels(GetPanelArea());
    graphics.DrawRectangle({look::kAccent}, panel);
    graphics.FillEllipse(look::kAccent, Around(panel.BottomRight(), kHandleRadius));
    if (GetBox())
        for (const Edge edge : kEdges)
            graphics.FillRectangle(look::kAccent, Around(MiddleOf(panel, edge), kGripRadius));
}

// The mouse

void PanelPane::OnMouse(const MouseEvent& event)
{
    if (FollowGesture(event) || !GetGui())
        return;
    m_editor.IsLayingOut() ? LayOut(event) : Play(event);
}

void PanelPane::Play(const MouseEvent& event)
{
    CInstCustom& module = m_editor.Module();
    if (!module.Panels().Shows(PanelKind::Front)) {
        if (module.GetParent())
            return m_editor.Hint(
                "This panel can be played once its module shows it: see Show Front Panel in the Module menu.");
        module.Panels().ToggleFrontPanel(); // the root's box isn't drawn
    }
    const PointF at = GetViewport().ToGrid(m_pointer);
    const bool isOver = GetPanelArea().Contains(at);
    if (event.action == MouseAction::Move) {
        HoverBody(isOver ? &module : nullptr);
        const bool isControl = module.IsClickArea(at - ToPointF(module.GetPos()));
        m_editor.GetWindow().SetCursor(isControl ? CursorOverControl(module) : Cursor::Arrow);
    } else if (isOver && event.IsLeftPress()) {
        PressBody(module, event);
    } else if (const std::optional<MouseCode> code = RightButtonCode(event.action); isOver && code) {
        ClickBody(module, *code);
    }
}

void PanelPane::LayOut(const MouseEvent& event)
{
    const Viewport viewport = GetViewport();
    const PointF at = viewport.ToGrid(m_pointer);
    const RectF panel = GetPanelArea();
    const auto isOn = [&](PointF spot, int radius) { return Length(at - spot) * viewport.zoom <= 2 * radius; };
    const bool isOnCorner = isOn(panel.BottomRight(), kHandleRadius);
    std::optional<Edge> edge;
    for (const Edge each : kEdges)
        if (GetBox() && isOn(MiddleOf(panel, each), kGripRadius))
            edge = each;
    CInstGuiObject* under = nullptr;
    for (CInstGuiObject* control : GetControls())
        if (!isOnCorner && !edge && AreaOf(*control).Contains(at))
            under = control;
    m_editor.GetWindow().SetCursor(isOnCorner || edge ? Cursor::Resize : under ? Cursor::Grab : Cursor::Arrow);

    if (event.IsPress()) {
        m_selected = under;
        Invalidate();
    }
    if (event.action == MouseAction::RightUp && under)
        ShowPopupMenu(m_editor.GetWindow(), m_pointer, MakeContextMenu(m_editor));
    if (!event.IsLeftPress())
        return;
    if (isOnCorner)
        StartDrag(DragCorner(at), m_pointer);
    else if (under)
        StartDrag(DragControl(*under, at), m_pointer);
    else if (edge || (GetBox() && GetGui()->HitTestFrontPanel(at - ToPointF(m_editor.Module().GetPos()))))
        StartDrag(DragArea(edge, at), m_pointer);
}

std::unique_ptr<Drag> PanelPane::DragControl(const CInstGuiObject& control, PointF at)
{
    const RectF area = AreaOf(control);
    return std::make_unique<OutlineDrag>(
        at, [area](PointF by) { return area.Moved(by); },
        [this, area](const RectF& moved) { MoveSelected(Rounded(moved.TopLeft() - area.TopLeft())); });
}

std::unique_ptr<Drag> PanelPane::DragCorner(PointF at)
{
    const auto outline = [panel = GetPanelArea()](PointF by) {
        return RectF{panel.x, panel.y, std::max(panel.width + by.x, 1.0f), std::max(panel.height + by.y, 1.0f)};
    };
    return std::make_unique<OutlineDrag>(at, outline, [this](const RectF& panel) {
        m_editor.Modifier().Edit("Panel Size", m_editor.Module(), *GetGui(), [&](CInst& each) {
            static_cast<CInstModStart&>(each).SetSize({panel.width, panel.height});
        });
    });
}

std::unique_ptr<Drag> PanelPane::DragArea(std::optional<Edge> edge, PointF at)
{
    const PointF origin = ToPointF(m_editor.Module().GetPos());
    PanelLayout widest = GetGui()->Layout();
    widest.SetArea(GetBox()->Moved(-origin), GetGui()->GetBorder());
    const RectF room = widest.GetArea().Moved(origin);
    const auto outline = [edge, room, panel = GetPanelArea()](PointF by) {
        return edge ? WithEdgeMoved(panel, *edge, by, room) : MovedWithin(panel, by, room);
    };
    return std::make_unique<OutlineDrag>(at, outline, [this, origin](const RectF& panel) {
        m_editor.Modifier().Edit("Panel Area", m_editor.Module(), *GetGui(), [&](CInst& each) {
            static_cast<CInstModStart&>(each).SetArea(panel.Moved(-origin), CInstGuiObject::Anchors::Recompute);
        });
    });
}
