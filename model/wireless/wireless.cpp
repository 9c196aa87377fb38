#include "model/wireless/wireless.h"

#include "platform/archive.h"
#include "platform/drawing/graphics.h"

namespace {

/// The icon: a dot, and two arcs around it that open towards the other end. In grid squares and degrees.
struct Wave {
    float radius, sweep;
};
constexpr Wave kWaves[] = {{0.45f, 160}, {0.8f, 170}};
constexpr float kDotRadius = 0.18f, kPenWidth = 0.2f;
constexpr Colour kConnected{0xFF96FF96}, kAlone{0xFF8C8C8C};

struct IconPlace {
    PointF centre;
    float heading;
};

IconPlace PlaceIcon(Kind kind)
{
    return kind == Kind::WirelessInput ? IconPlace{{1.3f, 1}, 180} : IconPlace{{5.6f, 1}, 0};
}

} // namespace

// Types

void CInstWireless::SetType(ConnectorType type)
{
    Visible().SetType(type);
    Aerial().SetType(type);
}

ConnectorType CInstWireless::OpenType() const
{
    AdaptiveType adaptive = m_adaptive;
    if (!adaptive.chosen)
        adaptive.Adopt(GetType());
    return adaptive.OpenType(GetType());
}

bool CInstWireless::IsFixedStream() const
{
    return m_adaptive.IsFixedStream(GetType()) || m_adaptive.IsFixedStreamBoolean(GetType());
}

bool CInstWireless::FollowLinks(ConnectorType brought)
{
    if (GetType() == ConnectorType::Template)
        SetType(brought);
    else if (!m_adaptive.chosen && !Visible().IsLinked())
        SetType(ConnectorType::Template);
    else
        return false;
    return true;
}

void CInstWireless::NameAfter(const CInst& neighbour)
{
    if (GetLabel().empty() && neighbour.GetKind() == Kind::ModulePropertiesGui)
        SetLabel(kPropertiesChannel.label);
}

void CInstWireless::LoadType(int code, ArchiveReader& archive, int version)
{
    SetType(ToConnectorType(code).value_or(ConnectorType::Template));
    m_adaptive = AdaptiveType::FromByte(archive.ReadU8(), version);
}

void CInstWireless::OnCloned()
{
    SetType(m_adaptive.chosen ? OpenType() : ConnectorType::Template);
}

bool CInstWireless::CarriesValue() const
{
    using enum ConnectorType;
    const ConnectorType type = GetType();
    return !IsSignalStream(type) && !IsBooleanStream(type) && type != View && type != Trigger && type != Preset;
}

// Looks

void CInstWireless::Draw(Graphics& graphics, float zoom)
{
    CInst::Draw(graphics, zoom);
    DrawWaves(graphics, zoom, ToPointF(GetPos()));
}

void CInstWireless::DrawAt(Graphics& graphics, PointF pixel, float zoom)
{
    CInst::DrawAt(graphics, pixel, zoom);
    if (zoom != 0)
        DrawWaves(graphics, zoom, pixel / zoom);
}

void CInstWireless::DrawWaves(Graphics& graphics, float zoom, PointF at) const
{
    const IconPlace icon = PlaceIcon(GetKind());
    const auto circle = [&](float radius) {
        return RectF{-radius, -radius, 2 * radius, 2 * radius}.Moved(at + icon.centre).Scaled(zoom);
    };
    const Colour colour = IsConnected() ? kConnected : kAlone;
    graphics.FillEllipse(colour, circle(kDotRadius));
    for (const auto [radius, sweep] : kWaves)
        graphics.DrawArc({colour, kPenWidth * zoom}, circle(radius), icon.heading - sweep / 2, sweep);
}
