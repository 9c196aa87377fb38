/// The two ends of a bus.
#pragma once

#include "components/data/routing/bus_box.h"
#include "model/wiring/link.h"

/// "Bus Create": its aerials are outputs, and each gives out what its channel's input takes in.
class CInstBusGroup final : public CInstBusBox {
public:
    explicit CInstBusGroup(const Placement& placement)
        : CInstBusBox(placement, Side::Inputs, {kFirstChannel, kFirstAerial})
    {
    }

private:
    enum { kFirstChannel = 1 };
    enum { kBus, kFirstAerial };

    CInstInput& FedSide(int channel) override { return In(kFirstChannel + channel); }
    CInstOutput& FeedingSide(int channel) override { return AerialAt(m_aerials, channel, kFirstAerial); }
    Connector& Aerial(int channel) override { return FeedingSide(channel); }

    /// The first channel of this name; past the last for none.
    int FindChannel(const std::string& name);
    /// Channels of one name send through the aerial of the first. Only that one is asked for values.
    CInstOutput* OutputBehind(int in) override;

    void Refresh() override;
    void OnInputLinksChanged(int in) override;
    void L2R_Trigger(int id, int in) override;
    void R2L_GetChannel(int id, const std::string& name, OutputList& found, int out) override;
    bool HandsOnControls(int in) const override { return in != kNames; }
    // The bus itself stands for all channels.
    void R2L_AllocateOffsets(int id, DataLayout& layout, int out) override;

    std::deque<CInstOutput> m_aerials;
    StringArray m_toldNames;
};

/// "Bus Extract": its aerials are inputs, each linked to the outputs that the bus has for its name. These are matched
/// again when a trigger or a relink comes over the bus itself.
class CInstBusEnd final : public CInstBusBox {
public:
    explicit CInstBusEnd(const Placement& placement) : CInstBusBox(placement, Side::Outputs, {kFirstAerial, 0}) {}

    void Register() override;
    void Unregister() override;

    /// Links the aerials to the channels that the bus has now, if they fit. Answers whether any has changed.
    bool Match();
    void ReLinkStreams(int id);

private:
    enum { kBus = 1, kFirstAerial };

    CInstInput& FedSide(int channel) override { return AerialAt(m_aerials, channel, kFirstAerial); }
    CInstOutput& FeedingSide(int channel) override { return Out(channel); }
    Connector& Aerial(int channel) override { return FedSide(channel); }

    void Refresh() override;
    void OnOutputLinksChanged(int out) override { FollowLinks(out); }
    /// Another bus triggers all its channels, which may meet again.
    void AnnounceAtFork(int id, CInstOutput& output) override { CInst::AnnounceAtFork(id, output); }
    void L2R_Trigger(int id, int in) override;
    void L2R_ReLink(int id, int in) override;
    /// Adds the buses that the aerial was linked to and those that it is linked to now, if it has changed.
    void LinkTo(const OutputList& sources, CInstInput& aerial, OutputList& buses);

    // Everything that the bus leads to is laid out too, also behind the inputs that a selector passes by. So the
    // selector can switch while voices sound.
    void R2L_AllocateOffsets(int id, DataLayout& layout, int out) override;

    std::deque<CInstInput> m_aerials;
    std::vector<std::unique_ptr<CLink>> m_links;
    std::map<int, OncePerId> m_triggers; ///< by aerial: one trigger may come over several links
    OncePerId m_allocation;
};
