#include "components/gui/displays/display_base.h"

#include "platform/files/archive.h"
#include "platform/text/numbers.h"

namespace {

/// In grid squares: room for the insets and some plot, and no more than the grid has.
constexpr SizeF kSmallest{10, 4};
constexpr SizeF kLargest{256, 256};

float Within(float length, float least, float most)
{
    return length >= least ? std::min(length, most) : least;
}

} // namespace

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
    m_size = {Within(size.width, kSmallest.width, kLargest.width),
              Within(size.height, kSmallest.height, kLargest.height)};
}
