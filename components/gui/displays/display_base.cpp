#include "components/gui/displays/display_base.h"

#include "model/editing/field_frame.h"
#include "platform/files/archive.h"
#include "platform/text/numbers.h"

void CInstDispBase::Draw(Graphics& graphics, float zoom)
{
    const PointF at = ToPointF(GetPos());
    const Plot plot(graphics, zoom, at * zoom, m_size, m_style);
    plot.DrawPanel();
    DrawGrid(plot);
    plot.DrawCurve(GetValues());
    DrawConnectors(graphics, zoom, at);
    DrawLabel(graphics, zoom, at);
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
