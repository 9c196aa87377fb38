#pragma once

#include "model/wiring/adaptive.h"

/// What two ends of a wireless link must have in common.
struct WirelessChannel {
    ConnectorType type;
    std::string label;

    auto operator<=>(const WirelessChannel&) const = default;
};

/// The channel over which a module's properties panel finds its controls.
inline const WirelessChannel kPropertiesChannel{ConnectorType::View, "Properties"};

/// Either end of a wireless link.
///
/// Besides the connector that the user sees, each end has an aerial: a connector that isn't drawn. A wireless link is
/// an ordinary CLink between two aerials, so values add up, streams mix and loops freeze just as they do over wires.
class CInstWireless : public CInstAdaptive {
public:
    using CInstAdaptive::CInstAdaptive;

    /// All streams of a family are on one channel, since their types follow their consumers.
    WirelessChannel GetChannel() const;
    /// On one channel, and no two different types of stream that the user chose.
    bool Matches(const CInstWireless& other) const;
    bool IsConnected() const { return Aerial().IsLinked(); }

    /// Notes the components to which its wireless links lead. Answers whether they are others than before.
    bool NotePeers();
    /// Tells of that as the end of a wire does.
    virtual void OnNewPeers() = 0;

protected:
    virtual Connector& Aerial() const = 0;

    /// Without a label of its own, one that is linked to a properties panel joins that panel's channel.
    void NameAfter(const CInst& neighbour);
    // The record has the type first, and then how it came by it.
    void LoadType(int code, ArchiveReader& archive, int version);
    void SaveOrigin(ArchiveWriter& archive) const;

    /// As of the latest matching. Before the first there is an unknown one, which a copy learns that it has lost.
    std::vector<WeakRef<CInst>> m_peers = std::vector<WeakRef<CInst>>(1);

private:
    void DrawBox(Graphics& graphics, float zoom, PointF at) const override;
};
