#pragma once

#include "model/wiring/adaptive_type.h"
#include "model/wiring/relay.h"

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
/// Besides the connector that the user sees, each end has an aerial: a connector that nobody draws. A wireless link is
/// an ordinary CLink between two aerials, so values add up, streams mix and loops freeze just as they do over wires.
class CInstWireless : public CInstRelay {
public:
    using CInstRelay::CInstRelay;

    WirelessChannel GetChannel() const { return {GetType(), GetLabel()}; }
    bool IsConnected() const { return Aerial().IsLinked(); }

    void OnPasted() override;

protected:
    virtual Connector& Visible() const = 0;
    virtual Connector& Aerial() const = 0;

    ConnectorType GetType() const { return Visible().GetType(); }
    void SetType(ConnectorType type);
    /// Stream or StreamBoolean while it is of that family, else None.
    ConnectorType OpenType() const;
    /// The user chose Poly, Mono or one of their Boolean twins.
    bool IsFixedStream() const;

    /// A Template takes the type that its links bring, and gives it up with the last of them. False when neither
    /// applies.
    bool FollowLinks(ConnectorType brought);
    /// Without a label of its own, one that is linked to a properties panel joins that panel's channel.
    void NameAfter(const CInst& neighbour);
    void LoadType(int code, ArchiveReader& archive, int version);

    /// Whether a trigger makes the receivers fetch a value of this type again, and does no more than that.
    bool CarriesValue() const;

    AdaptiveType m_adaptive;

private:
    void DrawBox(Graphics& graphics, float zoom, PointF at) const override;
};
