#include "editor/canvas/drags.h"

#include "catalogue/connector_drawing.h"
#include "editor/editing/clipping.h"
#include "editor/window/editor_wnd.h"
#include "editor/window/look.h"

namespace {

void DrawMarquee(Graphics& graphics, const RectF& pixels)
{
    const Rect box = Enclosing(pixels);
    graphics.FillRectangle(kWhite.WithAlpha(45), look::Sharp(box));
    graphics.DrawRectangle({kWhite}, ToRectF(box));
}

class BandDrag final : public Drag {
public:
    BandDrag(EditorWnd& editor, PointF at) : m_editor(editor), m_corners{at, at} {}

    void Move(PointF to) override { m_corners[1] = to; }

    void Finish() override
    {
        SelectedItems& selected = m_editor.Schematic().Selected();
        const InstList insts = Touched();
        for (CInst* inst : insts)
            if (!selected.Has(*inst))
                selected.Toggle(*inst);
        // Links count only in a band that touches nothing else: around bodies it would also catch those that pass by.
        for (CLink* link : m_editor.Module().Contents().Links())
            if (insts.empty() && RunsThrough(CourseOf(*link), BoundsOf(m_corners)) && !selected.Has(*link))
                selected.Toggle(*link);
    }

    void Draw(Graphics& graphics, const Viewport& viewport) override
    {
        DrawMarquee(graphics, viewport.ToPixels(BoundsOf(m_corners)));
        DrawOutlines(graphics, viewport, Touched());
    }

private:
    InstList Touched() const
    {
        InstList touched;
        for (const auto& inst : m_editor.Module().Insts())
            if (!ToRectF(inst->GetRect(1)).Intersected(BoundsOf(m_corners)).IsEmpty())
                touched.push_back(inst.get());
        return touched;
    }

    EditorWnd& m_editor;
    PointF m_corners[2];
};

/// The selection floats over the paper as one picture, however much it holds.
class BodiesDrag final : public Drag {
public:
    BodiesDrag(EditorWnd& editor, PointF at)
        : m_editor(editor), m_start(at), m_insts(editor.Schematic().Selected().Get().insts)
    {
    }

    void Move(PointF to) override
    {
        const Rect bounds = BoundsOfPositions(m_insts);
        const Point by = Rounded(to - m_start);
        m_by = {std::clamp(by.x, -bounds.x, kGrid.Right() - bounds.Right()),
                std::clamp(by.y, -bounds.y, kGrid.Bottom() - bounds.Bottom())};
    }

    void Finish() override { m_editor.Modifier().Move(m_insts, m_by); }

    void Draw(Graphics& graphics, const Viewport& viewport) override
    {
        if (viewport.zoom != m_zoom)
            TakePicture(viewport);
        for (const auto& [fixed, moving, colour] : m_tethers)
            graphics.DrawLine({colour, 1}, viewport.ToPixels(fixed), viewport.ToPixels(moving + m_by));
        graphics.DrawImage(m_picture, ToPointF(Rounded(viewport.ToPixels(m_by)) + m_corner));
    }

private:
    /// More would be felt as a jolt when the drag begins, and float as blank tiles.
    static constexpr size_t kMostToDraw = 16;

    /// A link to something that stays.
    struct Tether {
        Point fixed, moving;
        Colour colour;
    };

    void TakePicture(const Viewport& viewport)
    {
        m_zoom = viewport.zoom;
        m_tethers.clear();
        Selection moving{m_insts};
        const auto moves = [&](const Connector& end) { return std::ranges::count(m_insts, &end.GetOwner()) > 0; };
        for (CLink* link : m_editor.Module().Contents().Links()) {
            const Point start = link->Start().GetPos(), end = link->End().GetPos();
            const Colour colour = GetConnectorDrawing(link->Start().GetType()).colour.WithAlpha(255);
            if (moves(link->Start()) && moves(link->End()))
                moving.links.push_back(link);
            else if (moves(link->Start()) || moves(link->End()))
                m_tethers.push_back(moves(link->End()) ? Tether{start, end, colour} : Tether{end, start, colour});
        }

        RectF reach = ReachOf(*m_insts.front());
        for (const CInst* inst : m_insts)
            reach = reach.United(ReachOf(*inst));
        const Rect nearSight = viewport.area.Inflated(viewport.area.height).Moved(-Rounded(viewport.Corner()));
        const Rect pixels = Enclosing(reach.Scaled(m_zoom)).Intersected(nearSight);
        m_corner = pixels.TopLeft();
        m_picture = Image(pixels.GetSize());
        Graphics graphics(m_picture);
        graphics.PrependTransform(Transform::Translation(-ToPointF(m_corner)));
        const auto asTheyAre = m_editor.Synth().KeepingPanelPictures();
        if (m_insts.size() <= kMostToDraw)
            return m_editor.Module().Contents().Draw(graphics, m_zoom, {.only = &moving});
        for (const CInst* inst : m_insts)
            graphics.FillRectangle(kWhite.WithAlpha(130), ToRectF(inst->GetRect(m_zoom)));
    }

    EditorWnd& m_editor;
    PointF m_start;
    InstList m_insts;
    Point m_by;

    Image m_picture;
    Point m_corner;
    float m_zoom = 0;
    std::vector<Tether> m_tethers;
};

class SizeDrag final : public Drag {
public:
    SizeDrag(EditorWnd& editor, CInst& inst, PointF at) : m_editor(editor), m_inst(inst), m_start(at) {}

    void Move(PointF to) override
    {
        constexpr Size kSmallest{4, 2};
        const Point by = Rounded(to - m_start);
        m_rect = m_inst.GetRect(1);
        m_rect.width = std::clamp(m_rect.width + by.x, kSmallest.width, kGrid.width);
        m_rect.height = std::clamp(m_rect.height + by.y, kSmallest.height, kGrid.height);
    }

    void Finish() override { m_editor.Modifier().Resize(m_inst, m_rect.GetSize()); }
    void Draw(Graphics& graphics, const Viewport& viewport) override
    {
        DrawMarquee(graphics, viewport.ToPixels(m_rect));
    }

private:
    EditorWnd& m_editor;
    CInst& m_inst;
    PointF m_start;
    Rect m_rect;
};

class ToolboxDrag final : public Drag {
public:
    ToolboxDrag(EditorWnd& editor, Kind kind) : m_editor(editor), m_kind(kind) {}

    void Move(PointF to) override
    {
        const Viewport viewport = m_editor.Schematic().GetViewport();
        const Point at = Rounded(to - ToRectF(m_editor.Tools().Previews().GetBounds(m_kind)).Centre());
        m_at.reset();
        if (ToRectF(viewport.area).Contains(viewport.ToPixels(to)))
            m_at = NearestOnGrid(at);
    }

    void Finish() override
    {
        if (m_at)
            m_editor.Schematic().Place(m_kind, *m_at);
    }

    void Draw(Graphics& graphics, const Viewport& viewport) override
    {
        if (m_at)
            m_editor.Tools().Previews().Draw(graphics, m_kind, viewport.ToPixels(*m_at), viewport.zoom);
    }

private:
    EditorWnd& m_editor;
    Kind m_kind;
    std::optional<Point> m_at; ///< while it is over the paper
};

} // namespace

std::unique_ptr<Drag> DragBand(EditorWnd& editor, PointF at)
{
    return std::make_unique<BandDrag>(editor, at);
}

std::unique_ptr<Drag> DragBodies(EditorWnd& editor, PointF at)
{
    return std::make_unique<BodiesDrag>(editor, at);
}

std::unique_ptr<Drag> DragSize(EditorWnd& editor, CInst& inst, PointF at)
{
    return std::make_unique<SizeDrag>(editor, inst, at);
}

std::unique_ptr<Drag> DragFromToolbox(EditorWnd& editor, Kind kind)
{
    return std::make_unique<ToolboxDrag>(editor, kind);
}
