#pragma once

#include "components/data/routing/growing.h"

#include <unordered_map>

/// What the two ends of a bus have in common: a list of names at the first input, and a branch for each, its channel.
/// A branch beyond the list stays for as long as it is linked.
///
/// The bus between them holds nothing. Every request and notice crosses it with its channel's name.
class CInstBusBox : public CInstGrowing<CInst> {
protected:
    enum { kNames };

    CInstBusBox(const Placement& placement, Side side);

    const StringArray& Names();
    int ChannelCount() { return Names().size(); }
    /// The channels of this name, in order. A copy, since whatever is done with one may change the names.
    std::vector<int> ChannelsNamed(BusName name);
    /// The same for the passes in which the empty name stands for all.
    std::vector<int> ChannelsNamedOrAll(BusName name);

    /// Reads the names anew, and has the branches follow.
    void Refresh() override;
    /// The same without reading, after a change of links at this branch.
    void FollowLinks(int branch);
    /// A channel is open for anything, and takes the type of its links.
    void SettleType() override;
    void Compile();

private:
    void ParseChannelNames();

    // A branch that has gone comes back for the link that undo brings.
    CInstInput* GetInput(int index) override;
    CInstOutput* GetOutput(int index) override;
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;
    bool IsSizeable() const override { return true; }
    void SetWidth(Size size) override;
    void DrawBox(Graphics& graphics, float zoom, PointF at) const override;
    void DrawTag(Graphics& graphics, float zoom, PointF at, int branch) const;

    Branches m_branches;
    bool m_parsed = false;
    StringArray m_names;
    std::unordered_map<std::string, std::vector<int>> m_channelsByName;
};
