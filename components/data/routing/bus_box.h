#pragma once

#include "components/data/routing/growing.h"
#include "model/wiring/relay.h"

#include <deque>
#include <map>

/// What the two ends of a bus have in common: a list of names at the first input, and a branch for each, its channel.
/// A branch beyond the list stays for as long as it is linked.
///
/// The bus between them only says which channels belong together. Each channel has an aerial at both ends, as a
/// wireless link has: a connector that isn't drawn. An ordinary CLink joins the two.
class CInstBusBox : public CInstGrowing<CInstRelay> {
protected:
    enum { kNames };

    /// The index of the first input and the first output that belong to a channel, drawn or not.
    struct FirstChannel {
        int in, out;
    };
    CInstBusBox(const Placement& placement, Side side, FirstChannel first);

    // The input and the output of a channel. One of the two is its aerial.
    virtual CInstInput& FedSide(int channel) = 0;
    virtual CInstOutput& FeedingSide(int channel) = 0;
    virtual Connector& Aerial(int channel) = 0;

    /// Aerials last as long as their box, since an event may be passing through them.
    template <class Side>
    Side& AerialAt(std::deque<Side>& aerials, int channel, int firstIndex)
    {
        while (std::ssize(aerials) <= channel)
            aerials.emplace_back(*this, Pin{ConnectorType::Template}).SetIndex(firstIndex + aerials.size() - 1);
        return aerials[channel];
    }

    /// Calls it for the channels that an output carries: one, or all for the bus itself.
    template <class Call>
    void ForEachChannel(int out, Call call)
    {
        for (int channel = 0; channel < m_branches.Count(); ++channel)
            if (out < m_first.out || channel == out - m_first.out)
                call(channel);
    }

    const StringArray& Names();
    int ChannelCount() { return Names().size(); }
    bool HasChannel(int channel) { return channel >= 0 && channel < ChannelCount(); }

    /// Reads the names anew, and has the branches follow.
    void Refresh() override;
    /// The same without reading, after a change of links at this branch.
    void FollowLinks(int branch);
    /// A channel is open for anything, and takes the type of its links.
    void SettleType() override;
    CInstOutput* OutputBehind(int in) override;

private:
    void ParseChannelNames();
    void SetType(int channel, ConnectorType type);

    CInstInput* InputBehind(int out) override;
    void L2R_AnnounceTrigger(int id, int in) override;
    void R2L_GetSources(Wire& wire, int out) override;
    void L2R_GetConsumers(Wire& wire, int in) override;
    void L2R_ReLinkAll(int id, int in) override;
    void R2L_SetInOutType(int id, ConnectorType type, int out) override;

    // A branch that has gone comes back for the link that undo brings.
    CInstInput* GetInput(int index) override;
    CInstOutput* GetOutput(int index) override;
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;
    bool IsSizeable() const override { return true; }
    void SetWidth(Size size) override;
    void DrawBox(Graphics& graphics, float zoom, PointF at) const override;
    void DrawTag(Graphics& graphics, float zoom, PointF at, int branch) const;

    const FirstChannel m_first;
    Branches m_branches;
    bool m_parsed = false;
    StringArray m_names;
    std::map<int, OncePerId> m_typeRequests; ///< by channel, since one consumer may well read several
};
