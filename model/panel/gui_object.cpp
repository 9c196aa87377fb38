#include "model/panel/gui_object.h"

#include "model/messages/draw_request.h"
#include "model/messages/mouse_message.h"
#include "model/synth.h"
#include "platform/drawing/graphics.h"
#include "platform/drawing/region.h"
#include "platform/files/archive.h"
#include "platform/files/settings.h"
#include "platform/scope.h"

#include <cfloat>

namespace {

constexpr int kVersionWithShownInParent = 56;

/// An outline along a view's right or bottom edge lies on the pixels just beyond it. At odd zooms the edges fall
/// between pixels, and it takes one more all round.
RectF WithRoomForOutlines(RectF pixels, float zoom)
{
    if (zoom != GetAppSettings().defaultZoom)
        pixels = pixels.Inflated(1);
    return {pixels.x, pixels.y, pixels.width + 1, pixels.height + 1};
}

} // namespace

CInstGuiObject::CInstGuiObject(const Placement& placement) : CInst(placement), m_isBeingLoaded(GetSynth().IsLoading())
{
}

// Its place

RectF CInstGuiObject::GetGuiArea() const
{
    const std::optional<RectF> area = In(kAreaIn).GetArea(NewTriggerId());
    return area ? RectF{m_position.x, m_position.y, area->width, area->height} : RectF{};
}

void CInstGuiObject::MoveViewBy(PointF distance)
{
    m_position = m_position + distance;
    ReportChange();
}

void CInstGuiObject::SetArea(const RectF& area, Anchors anchors)
{
    const Border border = GetBorder();
    m_layout.SetArea(area, border);
    if (anchors == Anchors::Recompute)
        m_layout.RecomputeAnchors(border);
    ReportChange();
}

void CInstGuiObject::SetSize(SizeF size)
{
    m_layout.SetSize(size);
    ApplyEdgeAnchors();
}

void CInstGuiObject::ApplyEdgeAnchors()
{
    if (!AwaitsItsLinks())
        m_layout.ApplyEdgeAnchors(GetBorder());
    ReportChange();
}

void CInstGuiObject::OnBorderChanged()
{
    if (!AwaitsItsLinks())
        m_layout.FollowBorder(GetBorder());
    ReportChange();
}

bool CInstGuiObject::AwaitsItsLinks() const
{
    return m_isBeingLoaded && GetSynth().IsLoading();
}

void CInstGuiObject::ReportChange()
{
    if (AwaitsItsLinks()) // components that keep what they are told have it in their own records
        return;
    Out(kView).ViewAreaChanged(NewTriggerId());
    TriggerOutputsSeparately({kXOut, kYOut});
}

float CInstGuiObject::R2L_GetFloat(int id, int out)
{
    return out == kXOut ? m_position.x : out == kYOut ? m_position.y : 0;
}

void CInstGuiObject::L2R_Trigger(int id, int in)
{
    if (in != kAreaIn)
        return;
    if (const std::optional<RectF> area = In(kAreaIn).GetArea(id))
        m_position = area->TopLeft();
    Out(kView).ViewAreaChanged(NewTriggerId());
}

// Its record

void CInstGuiObject::SaveExtra(ArchiveWriter& archive)
{
    archive.WriteFloat(m_position.x);
    archive.WriteFloat(m_position.y);
    m_layout.Save(archive, GetBorder());
    archive.WriteBool(m_shownInParent);
}

void CInstGuiObject::LoadExtra(ArchiveReader& archive, int version)
{
    m_position = {archive.ReadFloat(), archive.ReadFloat()};
    m_layout.Load(archive, version);
    GetSynth().QueueAfterLoad(*this); // what an undo brings back follows the border then
    if (version >= kVersionWithShownInParent)
        m_shownInParent = archive.ReadBool();
}

void CInstGuiObject::Refresh()
{
    m_isBeingLoaded = false;
    m_layout.ApplyEdgeAnchors(GetBorder());
}

// Down from the outer view

void CInstGuiObject::L2R_Draw(int id, const DrawRequest& request, int in)
{
    if (!Admit(id))
        return;

    RectF wanted = GetGuiArea().Scaled(request.zoom);
    if (request.update)
        wanted = wanted.Intersected(*request.update);
    if (!(wanted.width > FLT_EPSILON && wanted.height > FLT_EPSILON))
        return;

    const PointF corner = m_position * request.zoom;
    DrawRequest inner = request;
    inner.origin = request.origin - corner;
    inner.update = wanted.Moved(-corner);

    const Graphics::SavedState saved(request.graphics);
    request.graphics.Clip(WithRoomForOutlines(wanted.Moved(-request.origin), request.zoom));
    Out(kView).Draw(id, inner);
}

void CInstGuiObject::L2R_MouseEvent(int id, CMouseMsg& message, int in)
{
    if (!Admit(id))
        return;
    const ScopedValue moved(message.point, message.point - m_position);
    // Those within must learn that the pointer has left, and a drag goes on wherever it is.
    if (message.code == MouseCode::Move || message.IsCaptured() || GetViewArea().Contains(message.point))
        Out(kView).MouseEvent(id, message);
}

bool CInstGuiObject::L2R_HitTest(int id, PointF point, int in)
{
    const PointF inner = point - m_position;
    return Admit(id) && GetViewArea().Contains(inner) && Out(kView).HitTest(id, inner);
}

std::optional<int> CInstGuiObject::L2R_GetMouseCursor(int id, PointF point, int in)
{
    const PointF inner = point - m_position;
    return Admit(id) && GetViewArea().Contains(inner) ? Out(kView).GetMouseCursor(id, inner) : std::nullopt;
}

void CInstGuiObject::L2R_GetGuiInsts(int id, InstList& found, int in)
{
    if (Admit(id))
        found.push_back(this);
}

void CInstGuiObject::L2R_GetWirelessOuts(int id, InstList& found, int in)
{
    if (m_request.Enter(id))
        Out(kView).GetWirelessOuts(id, found);
}

// Up to the outer view

void CInstGuiObject::R2L_InvalidateArea(int id, const Region& region, int out)
{
    In(kView).InvalidateArea(id, region.Moved(m_position));
}

std::optional<RectF> CInstGuiObject::R2L_GetWndArea(int id, const RectF& area, int out)
{
    return In(kView).GetWndArea(id, area.Moved(m_position));
}
