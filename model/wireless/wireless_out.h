#pragma once

#include "model/inst_ref.h"
#include "model/wireless/wireless.h"
#include "model/wiring/link.h"

class CInstWirelessIn;

/// Hands what it takes in to the wireless inputs of its channel in the modules below. Which those are is the business
/// of matching.h.
class CInstWirelessOut : public CInstWireless {
public:
    using Ins = std::vector<CInstWirelessIn*>;
    using CInstWireless::CInstWireless;

    /// A Module Wireless Output sends on its module's behalf: to the modules beside that one.
    bool IsModuleWireless() const;
    /// The module below which it looks for inputs; null when there is none.
    CInstCustom* GetBase() const;

    // Connections

    /// In the order in which they are served.
    Ins MatchedIns() const;
    /// These, and no others. View inputs line up by their order indexes.
    void ConnectTo(Ins ins);
    /// Behind the others when the position is beyond them.
    void InsertIn(CInstWirelessIn& in, int position);
    void RemoveIn(CInstWirelessIn& in);
    void DisconnectAll();

    /// Makes the connections that its record named. False when it had none to name, or they lead astray; the user is
    /// told of the latter.
    bool ResolveStoredOrder();

    bool IsFirstInOrder(const CInstWirelessIn& in) const;
    bool IsLastInOrder(const CInstWirelessIn& in) const;
    void SetInOrder(const CInstWirelessIn& in, int position);

    // As a component

    void Register() override;
    void Unregister() override;
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

    void OnNewPeers() override { m_aerial.OnLinkChanged(); }
    void OnInputLinksChanged(int in) override;
    bool IsInputTypeChoosable(int in) const override { return true; }

    void L2R_MouseEvent(int id, CMouseMsg& message, int in) override;
    std::optional<int> L2R_GetMouseCursor(int id, PointF point, int in) override;
    void L2R_GetWirelessOuts(int id, InstList& found, int in) override;

protected:
    CInstInput& FedSide() const override { return In(0); }
    CInstOutput& FeedingSide() const override { return m_aerial; }
    Connector& Aerial() const override { return m_aerial; }

private:
    void Append(CInstWirelessIn& in);
    void RenumberOrder();
    /// Null, and the user is told, when the path doesn't end at a wireless input.
    CInstWirelessIn* Resolve(const IndexPath& path) const;
    /// Calls with the visible output of each input, the one on top first, until one answers true.
    template <class Call>
    void FromTheTop(Call call);

    mutable CInstOutput m_aerial{*this, Pin{ConnectorType::Template}};
    std::vector<std::unique_ptr<CLink>> m_links;
    std::optional<std::vector<IndexPath>> m_storedOrder; ///< from the load until it is resolved
    OncePerId m_collection;
};
