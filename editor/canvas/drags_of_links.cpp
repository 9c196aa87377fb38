#include "editor/canvas/drags.h"

#include "catalogue/connector_drawing.h"
#include "editor/editing/schematic_modifier.h"
#include "editor/window/look.h"
#include "editor/window/tooltips.h"
#include "model/synth.h"
#include "model/wiring/can_link.h"
#include "model/wiring/link_curve.h"

namespace {

/// In squares: from so near a pin that fits draws the link to itself, and one that doesn't says why.
constexpr float kSnap = 2.2f, kOnPin = 1;

void DrawGhost(Graphics& graphics, const Viewport& viewport, std::vector<PointF> points, ConnectorType type)
{
    for (PointF& point : points)
        point = viewport.ToPixels(point);
    const Path curve = LinkCurve(points);
    const Colour colour = GetConnectorDrawing(type).colour.WithAlpha(255);
    graphics.DrawPath({look::kInk.WithAlpha(120), 0.35f * viewport.zoom + 2, DashStyle::Solid, LineCap::Round}, curve);
    graphics.DrawPath({colour, 0.35f * viewport.zoom, DashStyle::Solid, LineCap::Round}, curve);
}

/// From a pin to one of the other side: for a new link, or in the place of an old one.
class LinkDrag final : public Drag {
public:
    LinkDrag(CSchematicModifier& modifier, PinRef from, CLink* old) : m_modifier(modifier), m_from(from), m_old(old)
    {
        for (const auto& inst : from.inst->GetParent()->Insts())
            for (const PinRef& pin : PinsOf(*inst))
                if (pin.isOutput != from.isOutput)
                    (WhyNot(pin).empty() ? m_fitting : m_unfit).push_back(pin);
    }

    void Move(PointF to, const Viewport& viewport) override
    {
        m_pointer = to;
        m_target = Nearest(m_unfit, [](const PinRef&, float distance) { return distance <= kOnPin; });
        if (!m_target.inst)
            m_target = Nearest(m_fitting, [&](const PinRef& pin, float distance) {
                return distance <= kSnap || (pin.inst != m_from.inst && ToRectF(pin.inst->GetRect(1)).Contains(to));
            });
    }

    Advice GetAdvice() const override
    {
        if (m_target.Get())
            return {"Let go to link to " + TipFor(m_target).title, WhyNot(m_target)};
        return {m_old ? "Let go on the paper to unlink. Esc cancels." : "The pins that fit are lit. Esc cancels.", {}};
    }

    void Finish() override
    {
        const auto [start, end] = EndsWith(m_target);
        if (!start || !end) {
            if (m_old)
                m_modifier.Delete({{}, {m_old.Get()}});
        } else if (m_old) {
            m_modifier.Replug(*m_old.Get(), *end);
        } else {
            m_modifier.Link(*start, *end);
        }
    }

    void Draw(Graphics& graphics, const Viewport& viewport) override
    {
        const Connector* from = m_from.Get();
        if (!from)
            return;
        if (viewport.zoom != m_haloZoom)
            DrawHalo(viewport.zoom, graphics.GetDensity());
        for (const PinRef& pin : m_fitting)
            if (const Connector* connector = pin.Get())
                graphics.DrawImage(
                    m_halo, ToPointF(Rounded(viewport.ToPixels(connector->GetPos())) - m_halo.Bounds().Centre()));

        const Connector* target = m_target.Get();
        const PointF end = target ? ToPointF(target->GetPos()) : m_pointer;
        DrawGhost(graphics, viewport, {ToPointF(from->GetPos()), end}, from->GetType());
        if (target)
            graphics.DrawEllipse({WhyNot(m_target).empty() ? kWhite : Colour{0xFFE5352B}, 0.35f * viewport.zoom},
                                 viewport.ToPixels(Around(end, 1.3f)));
    }

private:
    std::pair<CInstOutput*, CInstInput*> EndsWith(const PinRef& other) const
    {
        return m_from.isOutput ? std::pair(m_from.Output(), other.Input()) : std::pair(other.Output(), m_from.Input());
    }

    std::string WhyNot(const PinRef& other) const
    {
        const auto [start, end] = EndsWith(other);
        return !start || !end || (m_old && &m_old->End() == end) ? "" : WhyNotLink(*start, *end);
    }

    PinRef Nearest(const std::vector<PinRef>& pins, const auto& counts) const
    {
        PinRef nearest;
        float least = INFINITY;
        for (const PinRef& pin : pins) {
            const float distance = pin.Get() ? Length(ToPointF(pin.Get()->GetPos()) - m_pointer) : INFINITY;
            if (distance < least && counts(pin, distance))
                std::tie(nearest, least) = std::pair(pin, distance);
        }
        return nearest;
    }

    /// Once, for there may be hundreds.
    void DrawHalo(float zoom, float density)
    {
        m_haloZoom = zoom;
        const int radius = std::ceil(1.6f * zoom);
        m_halo = Image({2 * radius + 1, 2 * radius + 1}, density);
        Graphics(m_halo).DrawEllipse({look::kAccent, 0.4f * zoom}, Around(ToPointF({radius, radius}), 1.15f * zoom));
    }

    CSchematicModifier& m_modifier;
    PinRef m_from, m_target;
    WeakRef<CLink> m_old;
    std::vector<PinRef> m_fitting, m_unfit;
    PointF m_pointer;
    Image m_halo;
    float m_haloZoom = 0;
};

class BendDrag final : public Drag {
public:
    BendDrag(CSchematicModifier& modifier, const Pick& pick)
        : m_modifier(modifier), m_link(pick.link), m_bends(pick.link->BendPoints().All()), m_index(pick.bend)
    {
        if (pick.what == Pick::Link)
            m_bends.emplace(m_bends.begin() + m_index);
    }

    void Move(PointF to, const Viewport& viewport) override { m_bends[m_index] = NearestOnGrid(Rounded(to)); }

    void Finish() override
    {
        if (IsLinkThere())
            m_modifier.Bend(*m_link.Get(), m_bends);
    }

    void Draw(Graphics& graphics, const Viewport& viewport) override
    {
        if (IsLinkThere())
            DrawGhost(graphics, viewport, CornersOf(*m_link.Get(), m_bends), m_link->Start().GetType());
    }

private:
    bool IsLinkThere() const { return m_link && m_link->IsAttached(); }

    CSchematicModifier& m_modifier;
    WeakRef<CLink> m_link;
    std::vector<Point> m_bends;
    int m_index;
};

} // namespace

std::unique_ptr<Drag> DragNewLink(CSchematicModifier& modifier, PinRef from)
{
    return std::make_unique<LinkDrag>(modifier, from, nullptr);
}

std::unique_ptr<Drag> DragLinkEnd(CSchematicModifier& modifier, CLink& link)
{
    return std::make_unique<LinkDrag>(modifier, PinRef{&link.Start().GetOwner(), true, link.Start().GetIndex()}, &link);
}

std::unique_ptr<Drag> DragBend(CSchematicModifier& modifier, const Pick& pick)
{
    return std::make_unique<BendDrag>(modifier, pick);
}
