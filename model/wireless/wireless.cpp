#include "model/wireless/wireless.h"

#include "catalogue/kinds.h"
#include "model/wireless/wireless_sign.h"
#include "model/wiring/link.h"
#include "model/wiring/stream_types.h"
#include "platform/files/archive.h"

namespace {

constexpr Colour kIdleWaves{0xFF8C8C8C};

} // namespace

// Types

WirelessChannel CInstWireless::GetChannel() const
{
    return {OpenedType(GetType()), GetLabel()};
}

bool CInstWireless::Matches(const CInstWireless& other) const
{
    return GetChannel() == other.GetChannel() &&
           (GetType() == other.GetType() || !IsFixedStream() || !other.IsFixedStream());
}

void CInstWireless::NameAfter(const CInst& neighbour)
{
    if (GetLabel().empty() && neighbour.GetKind() == Kind::ModulePropertiesGui)
        SetLabel(kPropertiesChannel.label);
}

void CInstWireless::LoadType(int code, ArchiveReader& archive, int version)
{
    CInstAdaptive::LoadType(ToConnectorType(code).value_or(ConnectorType::Template), archive.ReadU8(), version);
}

void CInstWireless::SaveOrigin(ArchiveWriter& archive) const
{
    archive.WriteU8(FollowsLinks() ? 0 : GetOrigin());
}

bool CInstWireless::NotePeers()
{
    InstList now;
    for (const CLink* link : Aerial().Links())
        now.push_back(&link->Start() == &Aerial() ? &link->End().GetOwner() : &link->Start().GetOwner());
    if (std::equal(m_peers.begin(), m_peers.end(), now.begin(), now.end()))
        return false;
    m_peers.assign(now.begin(), now.end());
    return true;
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
