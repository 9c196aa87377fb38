/// The Selector and its mirror, the Multiplexer: an index joins one of many branches to the trunk.
#pragma once

#include "asm/units/stage.h"
#include "components/data/routing/growing.h"
#include "model/wiring/relay.h"

/// A relay between the trunk and the selected branch. The last branch is a spare: linking it makes another. The trunk
/// and the other branches share one type, that of the first thing linked.
///
/// Streams are laid out for every way through and compiled for the selected one, so a switch is only a relink, and the
/// voices go on.
class CInstRouter : public CInstGrowing<CInstRelay> {
protected:
    enum { kIndex, kFirstData };

    CInstRouter(const Placement& placement, Side side) : CInstGrowing(placement), m_branches(*this, side) {}

    /// The branch that the index names now, for a caller that goes on with it. The first answer is no switch.
    int TellSelection(int id);
    /// For a trigger: true when that is another branch than before. The streams have followed by then.
    bool Switch(int id);

    /// Makes room for a link to this branch, and a spare below it.
    void Provide(int branch);
    /// None for an output that has no part in the streams.
    std::optional<int> FindSlot(int out) const;

    void R2L_SetInOutType(int id, ConnectorType type, int out) override;
    void R2L_Compile(int id, int stage, CodeBuffer& code, int out) override;

    Branches m_branches;
    std::optional<int> m_selection; ///< that was told: a pull may see another before its trigger arrives

private:
    Connector& Trunk() const;
    std::span<const std::unique_ptr<CInstInput>> DataInputs() const { return std::span(Inputs()).subspan(kFirstData); }
    int ReadIndex(int id) const;
    void FollowLinks();
    void ApplyDataType();
    void SettleType() override;
    void R2L_GetSources(Wire& wire, int out) override;
    void L2R_GetConsumers(Wire& wire, int in) override;

    /// Not only to the branch that is selected: the index may be about to change.
    void L2R_AnnounceTrigger(int id, int in) override { CInst::L2R_AnnounceTrigger(id, in); }
    /// A trigger stays the same event.
    bool ActsOn(int in) const override { return false; }
    void OnInputLinksChanged(int in) override;
    void OnOutputLinksChanged(int out) override;
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;
    void DrawBox(Graphics& graphics, float zoom, PointF at) const override;

    void R2L_AllocateOffsets(int id, DataLayout& layout, int out) override;
    int R2L_GetOffset(int out) override { return FindSlot(out).value_or(0); }
    void R2L_GetEnvelopes(int id, CPolySection& section, int out) override;
    void R2L_GetCompileInsts(int id, InstList& found, int out) override;
    void L2R_GetCompileInsts(int id, InstList& found, int in) override { R2L_GetCompileInsts(id, found, 0); }
    void L2R_ReLink(int id, int in) override;
    void L2R_RelinkInLinksChanged(int id, int in) override { CInst::L2R_RelinkInLinksChanged(id, in); }

    ConnectorType m_type = ConnectorType::Template;

    bool m_carriesStreams = false;
    std::vector<int> m_slots; ///< by output
    OncePerId m_allocation, m_gather, m_collection;
    std::array<OncePerId, kStageCount> m_stages;
};

/// "Selector": many inputs, one output.
class CInstNSelIn : public CInstRouter {
public:
    explicit CInstNSelIn(const Placement& placement) : CInstRouter(placement, Side::Inputs) {}

private:
    CInstInput* InputBehind(int out) override { return &In(kFirstData + TellSelection(NewTriggerId())); }
    CInstOutput* OutputBehind(int in) override { return InputBehind(0)->GetIndex() == in ? &Out(0) : nullptr; }

    CInstInput* GetInput(int index) override;
    void L2R_Trigger(int id, int in) override;

    // What is drawn behind it belongs to none of the views before it.
    void L2R_GetGuiInsts(int id, InstList& found, int in) override {}
    void L2R_GetWirelessOuts(int id, InstList& found, int in) override {}
    void L2R_ViewAreaChanged(int id, int in) override {}
};

/// "Multiplexer": one input, many outputs. Those that aren't selected answer nothing, and their streams are silent.
class CInstMultiplexer : public CInstRouter {
public:
    explicit CInstMultiplexer(const Placement& placement) : CInstRouter(placement, Side::Outputs) {}

private:
    CInstInput& Data() const { return In(kFirstData); }
    CInstInput* InputBehind(int out) override { return TellSelection(NewTriggerId()) == out ? &Data() : nullptr; }
    CInstOutput* OutputBehind(int in) override { return &Out(TellSelection(NewTriggerId())); }

    CInstOutput* GetOutput(int index) override;
    void L2R_Trigger(int id, int in) override;
    void R2L_Compile(int id, int stage, CodeBuffer& code, int out) override;
    void R2L_ReleaseMouseCapture(int id, int out) override { Data().ReleaseMouseCapture(id); }

    OncePerId m_silence;
};
