#include "editor/canvas/drags.h"

#include "catalogue/connector_drawing.h"
#include "editor/editing/clipping.h"
#include "editor/editing/schematic_modifier.h"
#include "editor/toolbox/previews.h"
#include "editor/window/look.h"
#include "model/synth.h"

namespace {

void DrawMarquee(Graphics& graphics, const RectF& pixels)
{
    const Rect box = Enclosing(pixels);
    graphics.FillRectangle(kWhite.WithAlpha(45), look::Sharp(box));
    graphics.DrawRectangle({kWhite}, ToRectF(box));
}

class BandDrag final : public Drag {
public:
    BandDrag(SelectedItems& selected, CInstCustom& module, PointF at)
        : m_selected(selected), m_module(module), m_corners{at, at}
    {
    }

    void Move(PointF to, const Viewport& viewport) override { m_corners[1] = to; }

    void Finish() override
    {
        const InstList insts = Touched();
        for (CInst* inst : insts)
            if (!m_selected.Has(*inst))
                m_selected.Toggle(*inst);
        // Links count only in a band that touches nothing else: around bodies it would also catch those that pass by.
        for (CLink* link : m_module.Contents().Links())
            if (insts.empty() && RunsThrough(CourseOf(*link), BoundsOf(m_corners)) && !m_selected.Has(*link))
                m_selected.Toggle(*link);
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
        for (const auto& inst : m_module.Insts())
            if (!ToRectF(inst->GetRect(1)).Intersected(BoundsOf(m_corners)).IsEmpty())
                touched.push_back(inst.get());
        return touched;
    }

    SelectedItems& m_selected;
    CInstCustom& m_module;
    PointF m_corners[2];
};

/// The selection floats over the paper as one picture, however much it holds.
class BodiesDrag final : public Drag {
public:
    BodiesDrag(CSchematicModifier& modifier, SelectedItems& selected, CInst* clicked, PointF at)
        : m_modifier(modifier), m_selected(selected), m_clicked(clicked), m_start(at), m_insts(selected.Get().insts)
    {
    }

    void Move(PointF to, const Viewport& viewport) override
    {
        const Rect bounds = BoundsOfPositions(m_insts);
        const Point by = Rounded(to - m_start);
        m_by = {std::clamp(by.x, -bounds.x, kGrid.Right() - bounds.Right()),
                std::clamp(by.y, -bounds.y, kGrid.Bottom() - bounds.Bottom())};
    }

    void Finish() override { m_modifier.Move(m_insts, m_by); }

    void Click() override
    {
        if (m_clicked)
            m_selected.Set({m_clicked});
    }

    void Draw(Graphics& graphics, const Viewport& viewport) override
    {
        if (viewport.zoom != m_zoom)
            TakePicture(viewport, graphics.GetDensity());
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

    void TakePicture(const Viewport& viewport, float density)
    {
        m_zoom = viewport.zoom;
        m_tethers.clear();
        CInstCustomContents& contents = m_insts.front()->GetParent()->Contents();
        Selection moving{m_insts};
        const auto moves = [&](const Connector& end) { return std::ranges::count(m_insts, &end.GetOwner()) > 0; };
        for (CLink* link : contents.Links()) {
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
        m_picture = Image(pixels.GetSize(), density);
        Graphics graphics(m_picture);
        graphics.PrependTransform(Transform::Translation(-ToPointF(m_corner)));
        const auto asTheyAre = m_modifier.GetSynth().KeepingPanelPictures();
        if (m_insts.size() <= kMostToDraw)
            return contents.Draw(graphics, m_zoom, {.only = &moving});
        for (const CInst* inst : m_insts)
            graphics.FillRectangle(kWhite.WithAlpha(130), ToRectF(inst->GetRect(m_zoom)));
    }

    CSchematicModifier& m_modifier;
    SelectedItems& m_selected;
    CInst* m_clicked;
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
    SizeDrag(CSchematicModifier& modifier, CInst& inst, PointF at) : m_modifier(modifier), m_inst(inst), m_start(at) {}

    void Move(PointF to, const Viewport& viewport) override
    {
        constexpr Size kSmallest{4, 2};
        const Point by = Rounded(to - m_start);
        m_rect = m_inst.GetRect(1);
        m_rect.width = std::clamp(m_rect.width + by.x, kSmallest.width, kGrid.width);
        m_rect.height = std::clamp(m_rect.height + by.y, kSmallest.height, kGrid.height);
    }

    void Finish() override { m_modifier.Resize(m_inst, m_rect.GetSize()); }
    void Draw(Graphics& graphics, const Viewport& viewport) override
    {
        DrawMarquee(graphics, viewport.ToPixels(m_rect));
    }

private:
    CSchematicModifier& m_modifier;
    CInst& m_inst;
    PointF m_start;
    Rect m_rect;
};

class ToolboxDrag final : public Drag {
public:
    ToolboxDrag(ComponentPreviews& previews, Kind kind, std::function<void(Point)> place)
        : m_previews(previews), m_kind(kind), m_place(std::move(place))
    {
    }

    void Move(PointF to, const Viewport& viewport) override
    {
        const Point at = Rounded(to - ToRectF(m_previews.GetBounds(m_kind)).Centre());
        m_at.reset();
        if (ToRectF(viewport.area).Contains(viewport.ToPixels(to)))
            m_at = NearestOnGrid(at);
    }

    void Finish() override
    {
        if (m_at)
            m_place(*m_at);
    }

    void Draw(Graphics& graphics, const Viewport& viewport) override
    {
        if (m_at)
            m_previews.Draw(graphics, m_kind, viewport.ToPixels(*m_at), viewport.zoom);
    }

private:
    ComponentPreviews& m_previews;
    Kind m_kind;
    std::function<void(Point)> m_place;
    std::optional<Point> m_at; ///< while it is over the paper
};

} // namespace

std::unique_ptr<Drag> DragBand(SelectedItems& selected, CInstCustom& module, PointF at)
{
    return std::make_unique<BandDrag>(selected, module, at);
}

std::unique_ptr<Drag> DragBodies(CSchematicModifier& modifier, SelectedItems& selected, CInst* clicked, PointF at)
{
    return std::make_unique<BodiesDrag>(modifier, selected, clicked, at);
}

std::unique_ptr<Drag> DragSize(CSchematicModifier& modifier, CInst& inst, PointF at)
{
    return std::make_unique<SizeDrag>(modifier, inst, at);
}

std::unique_ptr<Drag> DragFromToolbox(ComponentPreviews& previews, Kind kind, std::function<void(Point at)> place)
{
    return std::make_unique<ToolboxDrag>(previews, kind, std::move(place));
}
