#include "editor/canvas/panel_pane.h"

#include "editor/window/editor_commands.h"
#include "editor/window/editor_wnd.h"
#include "editor/window/look.h"
#include "model/messages/draw_request.h"
#include "model/panel/module_gui.h"
#include "model/wireless/matching.h"
#include "model/wireless/wireless_in.h"
#include "platform/widgets/popup_menu.h"

namespace {

constexpr int kMargin = 24, kHandleRadius = 6;
constexpr RectF kFirstPanel{0, 0, 48, 28};
/// That of the player, under a panel that paints none.
constexpr Colour kBackground{0xFFC8C8C8};

/// An outline that follows the pointer by whole squares: all of it, or only its lower right corner.
class OutlineDrag final : public Drag {
public:
    enum Part { Whole, Corner };

    OutlineDrag(const RectF& area, Part part, PointF at, std::function<void(Point by)> finish)
        : m_area(area), m_part(part), m_start(at), m_finish(std::move(finish))
    {
    }

    void Move(PointF to) override
    {
        m_by = Rounded(to - m_start);
        if (m_part == Corner)
            m_by = {std::max<int>(m_by.x, 1 - m_area.width), std::max<int>(m_by.y, 1 - m_area.height)};
    }

    void Finish() override { m_finish(m_by); }

    void Draw(Graphics& graphics, const Viewport& viewport) override
    {
        const RectF area = m_part == Whole ? m_area.Moved(ToPointF(m_by))
                                           : RectF{m_area.x, m_area.y, m_area.width + m_by.x, m_area.height + m_by.y};
        graphics.FillRectangle(look::kAccent.WithAlpha(60), viewport.ToPixels(area));
        graphics.DrawRectangle({look::kAccent, 2}, viewport.ToPixels(area));
    }

private:
    RectF m_area;
    Part m_part;
    PointF m_start;
    std::function<void(Point)> m_finish;
    Point m_by;
};

} // namespace

// What is on the panel

CInstModStart* PanelPane::GetGui() const
{
    return m_editor.Module().Panels().GetGui(PanelKind::Front);
}

std::vector<CInstGuiObject*> PanelPane::GetControls() const
{
    std::vector<CInstGuiObject*> controls;
    for (CInst* inst : GetGui() ? GetGui()->GetGuiInsts() : InstList{})
        if (auto* control = dynamic_cast<CInstGuiObject*>(inst))
            controls.push_back(control);
    return controls;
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

RectF PanelPane::GetPanelArea() const
{
    return GetGui() ? GetGui()->GetArea().Moved(ToPointF(m_editor.Module().GetPos())) : kFirstPanel;
}

RectF PanelPane::AreaOf(const CInstGuiObject& control) const
{
    return control.GetGuiArea().Moved(GetPanelArea().TopLeft());
}

Viewport PanelPane::GetViewport() const
{
    const RectF panel = GetPanelArea();
    const Rect room = GetBounds().Inflated(-kMargin);
    const float zoom = std::min({m_editor.Module().GetZoom(), room.width / panel.width, room.height / panel.height});
    return {GetBounds(), zoom, Rounded(panel.Centre() * zoom) - (GetBounds().Centre() - GetBounds().TopLeft())};
}

// Edits

void PanelPane::ProvidePanel()
{
    if (GetGui())
        return;
    if (!m_editor.Module().Panels().CanToggleWiring(PanelKind::Front))
        throw Refusal("This module is locked.");
    m_editor.Modifier().EditWithCopies("Add Panel", m_editor.Module(), [](CInst& inst) {
        ModulePanels& panels = inst.AsModule()->Panels();
        panels.EnableWiring(PanelKind::Front);
        RelinkWireless(inst.GetSynth(), {ConnectorType::View, ""});
        CInstModStart& gui = *panels.GetGui(PanelKind::Front);
        RectF all = kFirstPanel;
        for (CInst* each : gui.GetGuiInsts())
            if (const auto* control = dynamic_cast<CInstGuiObject*>(each))
                all = all.United(control->GetGuiArea().Inflated(2));
        gui.SetSize({std::ceil(all.Right()), std::ceil(all.Bottom())});
    });
}

void PanelPane::MoveSelected(Point by)
{
    if (CInstGuiObject* control = GetSelected())
        m_editor.Modifier().Edit("Lay Out", m_editor.Module(), *control,
                                 [&](CInst& each) { static_cast<CInstGuiObject&>(each).MoveViewBy(ToPointF(by)); });
}

// The picture

void PanelPane::Paint(Graphics& graphics)
{
    graphics.Clear(look::kWell);
    CInstModStart* gui = GetGui();
    if (!gui)
        return graphics.DrawString(
            "This module has no panel yet. Lay Out gives it one, with the controls that it holds.", {"Arial", 18},
            look::kDimText, ToRectF(GetBounds()), kCentredText);

    const Viewport viewport = GetViewport();
    const RectF panel = viewport.ToPixels(GetPanelArea());
    // A panel's own background covers only half of its first row and column, so ours stays out of them.
    graphics.FillRectangle(kBackground, look::Sharp(Enclosing(panel.Intersected(panel.Moved({1, 1})))));
    gui->DrawPanel({.graphics = graphics, .zoom = viewport.zoom, .origin = -panel.TopLeft()});
    if (m_editor.GetFace() == EditorWnd::Face::Layout)
        DrawLayout(graphics);
    DrawDrag(graphics);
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
}

// The mouse

void PanelPane::OnMouse(const MouseEvent& event)
{
    if (FollowGesture(event) || !GetGui())
        return;
    m_editor.GetFace() == EditorWnd::Face::Layout ? LayOut(event) : Play(event);
}

void PanelPane::Play(const MouseEvent& event)
{
    CInstCustom& module = m_editor.Module();
    if (module.Panels().Current() != GetGui())
        return m_editor.Hint(
            "This panel can be played once its module shows it: see Show Front Panel in the Module menu.");
    const PointF at = GetViewport().ToGrid(m_pointer);
    const bool isOver = GetPanelArea().Contains(at);
    if (event.action == MouseAction::Move) {
        HoverBody(isOver ? &module : nullptr);
        const bool isControl = module.IsClickArea(at - ToPointF(module.GetPos()));
        m_editor.GetWindow().SetCursor(isControl ? CursorOverControl(module) : Cursor::Arrow);
    } else if (isOver && event.IsLeftPress()) {
        PressBody(module, event);
    } else if (isOver && event.action == MouseAction::RightDown) {
        SendToBody(module, MouseCode::RightDown);
    } else if (isOver && event.action == MouseAction::RightUp) {
        SendToBody(module, MouseCode::RightUp);
    } else if (isOver && event.action == MouseAction::RightDoubleClick) {
        SendToBody(module, MouseCode::RightDoubleClick);
    }
}

void PanelPane::LayOut(const MouseEvent& event)
{
    const Viewport viewport = GetViewport();
    const PointF at = viewport.ToGrid(m_pointer);
    const RectF panel = GetPanelArea();
    const bool isOnHandle = Length(at - panel.BottomRight()) * viewport.zoom <= 2 * kHandleRadius;
    CInstGuiObject* under = nullptr;
    for (CInstGuiObject* control : GetControls())
        if (AreaOf(*control).Contains(at))
            under = control;
    m_editor.GetWindow().SetCursor(isOnHandle ? Cursor::Resize : under ? Cursor::Grab : Cursor::Arrow);

    if (event.IsPress()) {
        m_selected = isOnHandle ? nullptr : under;
        Invalidate();
    }
    if (event.IsLeftPress() && isOnHandle) {
        const auto resize = [this, panel](Point by) {
            m_editor.Modifier().Edit("Panel Size", m_editor.Module(), *GetGui(), [&](CInst& each) {
                static_cast<CInstModStart&>(each).SetSize({panel.width + by.x, panel.height + by.y});
            });
        };
        StartDrag(std::make_unique<OutlineDrag>(panel, OutlineDrag::Corner, at, resize), m_pointer);
    } else if (event.IsLeftPress() && under) {
        const auto move = [this](Point by) { MoveSelected(by); };
        StartDrag(std::make_unique<OutlineDrag>(AreaOf(*under), OutlineDrag::Whole, at, move), m_pointer);
    } else if (event.action == MouseAction::RightUp && under) {
        ShowPopupMenu(m_editor.GetWindow(), m_pointer, MakeContextMenu(m_editor));
    }
}
