// The schematic pane's picture, and the way over the paper. Its mouse is in schematic_pane_mouse.cpp.
#include "editor/canvas/schematic_pane.h"

#include "editor/window/editor_wnd.h"
#include "editor/window/look.h"
#include "model/contents/arrangement.h"
#include "platform/widgets/in_place_editor.h"

namespace {

/// In squares: labels and pins reach beyond the grid's edge, and there is always room for more behind the last body.
constexpr int kBeforeGrid = 3, kBehindExtent = 8;
constexpr int kGap = 2, kEnoughRoom = 32; ///< for what is new, in squares
constexpr Colour kThumb{0x70202328};

} // namespace

SchematicPane::SchematicPane(EditorWnd& editor) : StagePane(editor) {}

SchematicPane::~SchematicPane() = default;

// Edits

std::optional<Point> SchematicPane::GetAim() const
{
    const bool isOnPaper = m_editor.GetFace() == EditorWnd::Face::Schematic && GetBounds().Contains(m_pointer);
    return isOnPaper ? std::optional(m_pointer) : std::nullopt;
}

Point SchematicPane::GetDropSpot(std::optional<Point> aim) const
{
    Point spot = aim ? Rounded(GetViewport().ToGrid(*aim)) : FindRoom();
    const auto isTaken = [&](const auto& inst) { return inst->GetPos() == spot; };
    while (std::ranges::any_of(m_editor.Module().Insts(), isTaken))
        spot = spot + Point{kGap, kGap};
    return NearestOnGrid(spot);
}

Point SchematicPane::GetPasteSpot(std::optional<Point> aim) const
{
    const auto isUnder = [&](const auto& inst) {
        return inst->GetRect(1).Contains(Rounded(GetViewport().ToGrid(*aim)));
    };
    const bool isOnPaper = aim && std::ranges::none_of(m_editor.Module().Insts(), isUnder);
    return GetDropSpot(isOnPaper ? aim : std::nullopt);
}

Point SchematicPane::FindRoom() const
{
    const Viewport viewport = GetViewport();
    const Point start = NearestOnGrid(Rounded(viewport.ToGrid(GetBounds().TopLeft())));
    const Point end = NearestOnGrid(Rounded(viewport.ToGrid(GetBounds().BottomRight())));
    // The side of the free square that has its corner there.
    const auto roomAt = [&](Point corner) {
        int room = std::min({end.x - corner.x, end.y - corner.y, kEnoughRoom});
        for (const auto& inst : m_editor.Module().Insts()) {
            const Rect body = inst->GetRect(1).Inflated(kGap);
            if (body.Right() > corner.x && body.Bottom() > corner.y)
                room = std::min(room, std::max(body.x - corner.x, body.y - corner.y));
        }
        return room;
    };
    Point best = start;
    int most = 0;
    for (int x = start.x + kGap; x < end.x; x += kGap) // leftmost first, for links lead to the right
        for (int y = start.y + kGap; y < end.y; y += kGap)
            if (const int room = roomAt({x, y}); room > most)
                std::tie(best, most) = std::tuple(Point{x, y}, room);
    return best;
}

void SchematicPane::Place(Kind kind, Point at)
{
    ShowAll();
    m_selected.Set({&m_editor.Modifier().Place(m_editor.Module(), kind, at)});
}

void SchematicPane::ShowAll()
{
    m_editor.SetFace(EditorWnd::Face::Schematic);
    m_editor.Synth().SetFrontPanelView(false);
}

void SchematicPane::EditLabel(CInst& inst)
{
    constexpr Size kBox{150, 22};
    BringIntoSight({&inst});
    const Point corner = Rounded(GetViewport().ToPixels(inst.GetPos()));
    const auto text = std::make_shared<std::string>(CSchematicModifier::GetLabelText(inst));
    const auto take = [this, text, labelled = WeakRef(&inst)](EditEnd how) {
        if (how != EditEnd::Cancelled && labelled && labelled->IsLive())
            m_editor.Act([&] { m_editor.Modifier().SetLabelText(*labelled.Get(), *text); });
    };
    m_labelEditor = OpenEditBox({.window = m_editor.GetWindow(),
                                 .area = {corner.x, corner.y - kBox.height - 2, kBox.width, kBox.height},
                                 .look = {.font = look::kFont},
                                 .text = *text,
                                 .changed = [text](const std::string& typed) { *text = typed; },
                                 .ended = take});
}

// Over the paper

Viewport SchematicPane::GetViewport() const
{
    const CInstCustom& module = m_editor.Module();
    return {GetBounds(), module.GetZoom(), Rounded(module.GetViewOrigin())};
}

std::array<ScrollBar, 2> SchematicPane::GetScrollBars() const
{
    const Viewport viewport = GetViewport();
    const PointF origin = ToPointF(viewport.origin), extent = ToPointF(GetExtent(m_editor.Module())) * viewport.zoom;
    const Rect& area = viewport.area;
    const auto total = [&](float end, float start, int shown) {
        return end <= shown && start <= 0 ? 0 : std::max(end + kBehindExtent * viewport.zoom, start + shown);
    };
    return {ScrollBar{area, ScrollBar::Along::Bottom, origin.x, total(extent.x, origin.x, area.width)},
            ScrollBar{area, ScrollBar::Along::Right, origin.y, total(extent.y, origin.y, area.height)}};
}

void SchematicPane::ScrollBy(Point pixels)
{
    ScrollTo(GetViewport().origin + pixels);
}

void SchematicPane::BringIntoSight(const InstList& insts)
{
    const Point origin = GetViewport().origin;
    if (const Point there = WithOneInSight(origin, insts); there != origin)
        ScrollTo(there);
}

void SchematicPane::ScrollTo(Point origin)
{
    EndInPlaceEdit();
    CInstCustom& module = m_editor.Module();
    const Point extent = GetExtent(module);
    const auto within = [&](int position, int end, int shown) {
        const float first = -kBeforeGrid * module.GetZoom();
        const float last = (std::max(end, kGrid.width) + kBehindExtent) * module.GetZoom() - shown;
        return std::round(std::clamp<float>(position, first, std::max(last, 0.0f)));
    };
    module.SetViewOrigin(
        {within(origin.x, extent.x, GetBounds().width), within(origin.y, extent.y, GetBounds().height)});
    if (WantsEdgeScroll())
        UpdateDrag(); // the paper has moved under the pointer
    Invalidate();
}

Point SchematicPane::WithOneInSight(Point origin, const auto& insts) const
{
    const auto [width, height] = GetBounds().GetSize();
    std::optional<Point> least;
    for (const auto& inst : insts) {
        const Rect body = inst->GetRect(m_editor.Module().GetZoom()).Moved(-origin);
        const auto [showX, showY] = Point{std::min(body.width, width / 4), std::min(body.height, height / 4)};
        const Point way{std::clamp(0, body.x + showX - width, body.Right() - showX),
                        std::clamp(0, body.y + showY - height, body.Bottom() - showY)};
        if (!least || Length(ToPointF(way)) < Length(ToPointF(*least)))
            least = way;
    }
    return origin + least.value_or(Point{});
}

void SchematicPane::ZoomTo(float zoom)
{
    const Point pivot = GetBounds().Contains(m_pointer) ? m_pointer : GetBounds().TopLeft();
    const PointF held = GetViewport().ToGrid(pivot);
    m_editor.Module().SetZoom(zoom);
    const Point origin = Rounded(held * m_editor.Module().GetZoom()) - (pivot - GetBounds().TopLeft());
    ScrollTo(WithOneInSight(origin, m_editor.Module().Insts()));
    m_paper.ExpectMoreZooming();
    m_editor.InvalidateStatusLine();
}

// The picture

void SchematicPane::ToggleWhitePaper()
{
    m_paper.SetWhite(!m_paper.IsWhite());
    Invalidate();
}

void SchematicPane::Redraw(const CInst& inst)
{
    Redraw(Enclosing(GetViewport().ToPixels(ReachOf(inst))));
}

void SchematicPane::Redraw(const Rect& pixels)
{
    m_paper.Invalidate(pixels, GetViewport());
    m_editor.GetWindow().Invalidate(pixels.Intersected(GetBounds()));
}

void SchematicPane::Paint(Graphics& graphics)
{
    m_paper.Draw(graphics, m_editor.Module(), GetViewport());
    DrawAdvice(graphics);
    DrawSelection(graphics);
    DrawDrag(graphics);
    for (const ScrollBar& bar : GetScrollBars())
        bar.Draw(graphics, kThumb);
}

void SchematicPane::DrawAdvice(Graphics& graphics) const
{
    const auto& insts = m_editor.Module().Insts();
    const char* const advice = insts.empty() ? "Drag a component here from the left, or double-click and type its name."
                               : m_editor.Synth().ShowsPanelsOnly() && std::ranges::none_of(insts, &CInst::AsModule)
                                   ? "There is no module here, and View > Modules Only hides the rest."
                                   : "";
    graphics.DrawString(advice, {"Arial", 18}, look::kInk.WithAlpha(200), ToRectF(GetBounds()), kCentredText);
}

void SchematicPane::DrawSelection(Graphics& graphics) const
{
    const Viewport viewport = GetViewport();
    const Selection selection = m_selected.Get();
    const auto drawHandle = [&](PointF at) {
        const RectF handle = Around(viewport.ToPixels(at), 4);
        graphics.FillEllipse(kWhite, handle);
        graphics.DrawEllipse({look::kInk, 1.5f}, handle);
    };
    for (const CLink* link : selection.links) {
        Path course;
        for (const PointF point : CourseOf(*link))
            course.LineTo(viewport.ToPixels(point));
        graphics.DrawPath({look::kAccent.WithAlpha(150), 0.8f * viewport.zoom, DashStyle::Solid, LineCap::Round},
                          course);
        for (const Point bend : link->BendPoints().All())
            drawHandle(ToPointF(bend));
    }
    DrawOutlines(graphics, viewport, selection.insts);
    if (const CInst* sizeable = FindSizeable(selection))
        drawHandle(HandleOf(*sizeable));
}
