#pragma once

#include "model/wireless/wireless.h"

class CInstWirelessOut;

/// Gives out what the wireless outputs of its channel, in the modules around its own, take in.
class CInstWirelessIn : public CInstWireless {
public:
    using CInstWireless::CInstWireless;

    /// In the order in which they came.
    std::vector<CInstWirelessOut*> Sources() const;

    /// Its place among the inputs of a View output: the first is drawn lowest, and is the last to hear of the mouse.
    int GetOrderIndex() const { return m_orderIndex; }
    void SetOrderIndex(int index) { m_orderIndex = index; }

    /// The views that it feeds on a panel, which the editor marks when it is selected.
    bool HasGuiInstDownstream(const CInst& gui) const;
    std::vector<RectF> CollectGuiRects() const;
    RectF GetDownstreamGuiBounds() const;

    void Register() override;
    void Unregister() override;
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

    void OnNewPeers() override { m_aerial.OnLinkChanged(); }
    void OnOutputLinksChanged(int out) override;
    bool IsOutputTypeChoosable(int out) const override { return true; }

    /// Where a wire would ask every source, only the first is asked.
    bool R2L_GetBoolean(int id, int out) override;

protected:
    CInstInput& FedSide() const override { return m_aerial; }
    CInstOutput& FeedingSide() const override { return Out(0); }
    Connector& Aerial() const override { return m_aerial; }

private:
    friend class CInstWirelessOut;

    InstList GuisDownstream() const;

    mutable CInstInput m_aerial{*this, Pin{ConnectorType::Template}};
    int16_t m_orderIndex = INT16_MAX; ///< a new one goes on top of the others
};
