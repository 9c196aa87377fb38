#include "model/panel/panel_layout.h"

#include "platform/files/archive.h"
#include "platform/text/numbers.h"

#include <cmath>

namespace {

/// Lengths come from files and from sums of the user's.
float Sane(float length)
{
    return std::isnan(length) ? 0 : std::clamp<float>(length, -PanelLayout::kLargestSide, PanelLayout::kLargestSide);
}

/// One axis of an area, kept between two bounds. What sticks out before the first is cut off; at the second it is
/// pushed back.
void Clamp(float& start, float& length, float first, float second)
{
    length -= std::max(first - start, 0.0f);
    start = std::min(std::max(start, first), second - length);
    length = std::max(std::min(length, second - start), 1.0f);
}

} // namespace

void PanelLayout::SetBox(Size box)
{
    m_box = {std::clamp(box.width, 1, kLargestSide), std::clamp(box.height, 1, kLargestSide)};
}

RectF PanelLayout::Room(Border border) const
{
    const RectF box = ToRectF({-1, 0, m_box.width, m_box.height});
    if (border == Border::Hidden)
        return box;
    return {box.x + 2, box.y + 1, box.width - 4, box.height - 2};
}

void PanelLayout::ClampToPanel(Border border)
{
    const RectF room = Room(border);
    Clamp(m_area.x, m_area.width, room.x, room.Right());
    Clamp(m_area.y, m_area.height, room.y, room.Bottom());
}

void PanelLayout::SetArea(const RectF& area, Border border)
{
    const auto whole = [](float length) { return std::round(Sane(length)); };
    m_area = {whole(area.x), whole(area.y), whole(area.width), whole(area.height)};
    // An area that is too large is first pushed out on the far side, and then cut off there.
    ClampToPanel(border);
    ClampToPanel(border);
}

void PanelLayout::SetSize(SizeF size)
{
    size = {Sane(size.width), Sane(size.height)};
    SetBox({TruncateToInt(m_box.width + size.width - m_area.width),
            TruncateToInt(m_box.height + size.height - m_area.height)});
    m_area = {m_area.x, m_area.y, size.width, size.height};
}

void PanelLayout::RecomputeAnchors(Border border)
{
    const RectF room = Room(border);
    m_anchors[static_cast<int>(Edge::Left)] = m_area.x == room.x;
    m_anchors[static_cast<int>(Edge::Top)] = m_area.y == room.y;
    m_anchors[static_cast<int>(Edge::Right)] = m_area.Right() == room.Right();
    m_anchors[static_cast<int>(Edge::Bottom)] = m_area.Bottom() == room.Bottom();
}

void PanelLayout::ApplyEdgeAnchors(Border border)
{
    const RectF room = Room(border);
    if (IsAnchored(Edge::Right))
        m_area.width = room.Right() - m_area.x;
    if (IsAnchored(Edge::Bottom))
        m_area.height = room.Bottom() - m_area.y;
    ClampToPanel(border);
}

void PanelLayout::FollowBorder(Border border)
{
    const RectF room = Room(border);
    if (IsAnchored(Edge::Left))
        m_area.x = room.x;
    if (IsAnchored(Edge::Top))
        m_area.y = room.y;
    ApplyEdgeAnchors(border);
}

void PanelLayout::Save(ArchiveWriter& archive, Border border)
{
    m_savedWithoutBorder |= border == Border::Hidden;
    archive.WriteI32(m_box.width);
    archive.WriteI32(m_box.height);
    archive.WriteU8(m_anchors.to_ulong() | (m_savedWithoutBorder ? kWithoutBorder : 0));
    if (!m_anchors.all())
        for (const float length : {m_area.x, m_area.y, m_area.width, m_area.height})
            archive.WriteFloat(length);
}

void PanelLayout::Load(ArchiveReader& archive, int version)
{
    if (version >= kVersionWithBox)
        SetBox({archive.ReadI32(), archive.ReadI32()});
    if (version < kVersionWithArea)
        return;

    const uint8_t flags = archive.ReadU8();
    m_anchors = flags & kAllAnchored;
    m_savedWithoutBorder = flags & kWithoutBorder;
    if (!m_anchors.all())
        m_area = ReadArea(archive);
    else if (m_savedWithoutBorder) // the right anchor widens it at the end of the load
        m_area = ToRectF({-1, 0, m_box.width - 2, m_box.height});
    else
        m_area = Room(Border::Shown);
}

RectF PanelLayout::ReadArea(ArchiveReader& archive)
{
    const auto length = [&] { return Sane(archive.ReadFloat()); };
    return {length(), length(), length(), length()};
}
