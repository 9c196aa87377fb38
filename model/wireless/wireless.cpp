#include "model/wireless/wireless.h"

#include "catalogue/kinds.h"
#include "model/wireless/wireless_sign.h"
#include "platform/files/archive.h"

namespace {

constexpr Colour kIdleWaves{0xFF8C8C8C};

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

void CInstWireless::OnPasted()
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

void CInstWireless::DrawBox(Graphics& graphics, float zoom, PointF at) const
{
    CInst::DrawBox(graphics, zoom, at);
    const Colour colour = IsConnected() ? kConnectedWaves : kIdleWaves;
    if (GetKind() == Kind::WirelessInput)
        DrawWaves(graphics, zoom, at + PointF{1.3f, 1}, 180, colour);
    else
        DrawWaves(graphics, zoom, at + PointF{5.6f, 1}, 0, colour);
}
