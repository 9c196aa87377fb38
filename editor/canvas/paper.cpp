#include "editor/canvas/paper.h"

#include "catalogue/connector_drawing.h"
#include "editor/canvas/pick.h"
#include "editor/editing/grid.h"
#include "editor/window/look.h"
#include "model/synth.h"
#include "platform/drawing/segment.h"

using namespace std::chrono_literals;

namespace {

constexpr auto kZoomRests = 140ms;
constexpr int kSquaresPerDot = 4;
constexpr Colour kDot{0x26000000};
constexpr float kLinkWidth = 1;
constexpr RectF kSheet{0, 0, kGrid.width + 1, kGrid.height + 1};

void DrawDots(Graphics& graphics, const Rect& pixels, float zoom)
{
    constexpr float kDensest = 20;
    const float pitch = kSquaresPerDot * zoom;
    for (int row = std::max<int>(pixels.y / pitch, 0); pitch >= kDensest && row * pitch <= pixels.Bottom() + 1; ++row)
        for (int column = std::max<int>(pixels.x / pitch, 0); column * pitch <= pixels.Right() + 1; ++column)
            graphics.FillRectangle(kDot, look::Sharp({int(column * pitch), int(row * pitch), 2, 2}));
}

Selection FindWithin(CInstCustom& module, const RectF& area)
{
    Selection found;
    for (const auto& inst : module.Insts())
        if (!ReachOf(*inst).Intersected(area).IsEmpty())
            found.insts.push_back(inst.get());
    found.links = module.Contents().Links();
    std::erase_if(found.links,
                  [&](const CLink* link) { return !RunsThrough(CourseOf(*link), area.Inflated(kLinkWidth)); });
    return found;
}

/// A link that runs behind a body shines through, so that it can be followed from end to end.
void DrawBehindBodies(Graphics& graphics, const Selection& inSight, float zoom)
{
    constexpr float kRim = 0.5f; // a link may touch the bodies at its ends
    std::vector<RectF> bodies;
    for (const CInst* inst : inSight.insts)
        bodies.push_back(ToRectF(inst->GetRect(1)).Inflated(-kRim));
    for (const CLink* link : inSight.links) {
        const Pen pen{GetConnectorDrawing(link->Start().GetType()).colour.WithAlpha(110), 0.3f * zoom};
        const std::vector<PointF> course = CourseOf(*link);
        for (size_t i = 1; i < course.size(); ++i)
            for (const RectF& body : bodies)
                if (const auto hidden = PartWithin(course[i - 1], course[i], body))
                    graphics.DrawLine(pen, hidden->first * zoom, hidden->second * zoom);
    }
}

} // namespace

void Paper::Invalidate(const Rect& pixels, const Viewport& viewport)
{
    m_dirty.Add(pixels.Moved(-Rounded(viewport.Corner())));
    m_isStale |= viewport.zoom != m_viewport.zoom;
}

void Paper::ExpectMoreZooming()
{
    m_zooming.StartOnce(kZoomRests);
}

void Paper::SetWhite(bool white)
{
    m_isWhite = white;
    Invalidate();
}

void Paper::DrawSheet(Graphics& graphics, const RectF& sheet) const
{
    const Graphics::SavedState saved(graphics);
    graphics.Clear(m_isWhite ? look::kBesideWhite : look::kBesidePaper);
    graphics.Clip(sheet);
    graphics.Clear(m_isWhite ? kWhite : look::kPaper);
}

void Paper::Draw(Graphics& graphics, CInstCustom& module, const Viewport& viewport)
{
    if (m_zooming.IsRunning() && viewport.zoom != m_viewport.zoom && !m_picture.IsNull()) {
        const RectF shown = ToRectF(m_picture.Bounds().Moved(m_viewport.origin)).Scaled(1 / m_viewport.zoom);
        DrawSheet(graphics, viewport.ToPixels(kSheet));
        graphics.DrawImage(m_picture, viewport.ToPixels(shown), ToRectF(m_picture.Bounds()));
        return;
    }
    Follow(viewport, graphics.GetDensity());
    for (const Rect& part : m_dirty.Take())
        Render(module, part.Intersected(m_picture.Bounds().Moved(viewport.origin)));
    graphics.DrawImage(m_picture, ToPointF(viewport.area.TopLeft()));
}

PointF Paper::OnPixel(Point origin) const
{
    const float density = m_picture.GetDensity();
    return ToPointF(Rounded(ToPointF(origin) * density)) / density;
}

void Paper::Follow(const Viewport& viewport, float density)
{
    const Viewport old = std::exchange(m_viewport, viewport);
    const Size size = viewport.area.GetSize();
    const Rect now{viewport.origin.x, viewport.origin.y, size.width, size.height};
    const Rect kept = now.Intersected(m_picture.Bounds().Moved(old.origin));
    if (m_picture.GetSize() != size || m_picture.GetDensity() != density) {
        m_picture = Image(size, density);
        m_spare = Image(size, density);
        m_isStale = true;
    }
    if (std::exchange(m_isStale, false) || viewport.zoom != old.zoom || kept.IsEmpty())
        return m_dirty.Add(now);
    if (kept == now)
        return;

    Graphics(m_spare).DrawImage(m_picture, OnPixel(old.origin) - OnPixel(viewport.origin));
    std::swap(m_picture, m_spare);
    m_dirty.Add(Rect::FromEdges(now.x, now.y, now.Right(), kept.y));
    m_dirty.Add(Rect::FromEdges(now.x, kept.Bottom(), now.Right(), now.Bottom()));
    m_dirty.Add(Rect::FromEdges(now.x, kept.y, kept.x, kept.Bottom()));
    m_dirty.Add(Rect::FromEdges(kept.Right(), kept.y, now.Right(), kept.Bottom()));
}

void Paper::Render(CInstCustom& module, const Rect& part)
{
    if (part.IsEmpty())
        return;
    const int rim = m_picture.GetSharedRim();
    const Rect inReach = part.Inflated(2 * rim);
    const PointF origin = OnPixel(m_viewport.origin);
    Graphics graphics(m_picture, part.Inflated(rim).Moved(-m_viewport.origin));
    const RectF sheet = kSheet.Scaled(m_viewport.zoom);
    DrawSheet(graphics, sheet.Moved(-origin));
    if (!m_isWhite) {
        const Graphics::SavedState saved(graphics);
        graphics.PrependTransform(Transform::Translation(-origin));
        graphics.Clip(sheet);
        DrawDots(graphics, inReach, m_viewport.zoom);
    }
    const Selection inSight = FindWithin(module, ToRectF(inReach).Scaled(1 / m_viewport.zoom));
    // A file may have it scrolled to between two pixels.
    graphics.PrependTransform(Transform::Translation(module.GetViewOrigin() - origin));
    module.DrawContents(graphics, {.only = &inSight, .paper = m_isWhite ? CLink::Paper::White : CLink::Paper::Usual});
    graphics.PrependTransform(Transform::Translation(-module.GetViewOrigin()));
    if (!module.GetSynth().ShowsPanelsOnly())
        DrawBehindBodies(graphics, inSight, m_viewport.zoom);
}
