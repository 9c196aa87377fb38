#include "components/gui/displays/display_base.h"

#include "model/editing/field_frame.h"
#include "platform/files/archive.h"
#include "platform/text/numbers.h"

void CInstDispBase::Draw(Graphics& graphics, float zoom)
{
    DrawAt(graphics, ToPointF(GetPos()) * zoom, zoom);
    DrawLabel(graphics, zoom, ToPointF(GetPos()));
}

void CInstDispBase::DrawAt(Graphics& graphics, PointF pixel, float zoom)
{
    const Plot plot(graphics, zoom, pixel, m_size, m_style);
    plot.DrawPanel();
    DrawGrid(plot);
    plot.DrawCurve(GetValues());
    DrawConnectors(graphics, zoom, pixel / zoom);
}

Rect CInstDispBase::GetRect(float zoom) const
{
    const Rect symbol = CInst::GetRect(zoom);
    return {symbol.x, symbol.y, TruncateToInt(zoom * m_size.width), TruncateToInt(zoom * m_size.height)};
}

void CInstDispBase::SetWidth(Size size)
{
    Resize({static_cast<float>(size.width), static_cast<float>(size.height)});
}

void CInstDispBase::SaveExtra(ArchiveWriter& archive)
{
    archive.WriteFloat(m_size.width);
    archive.WriteFloat(m_size.height);
}

void CInstDispBase::LoadExtra(ArchiveReader& archive, int version)
{
    Resize({archive.ReadFloat(), archive.ReadFloat()});
}

void CInstDispBase::Resize(SizeF size)
{
    constexpr SizeF kSmallest{10, 4}; // room for the insets and some plot
    m_size = {SaneSide(size.width, kSmallest.width), SaneSide(size.height, kSmallest.height)};
}
