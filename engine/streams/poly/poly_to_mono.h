#pragma once

#include "model/inst.h"
#include "model/wiring/data_layout.h"

#include <memory>
#include <unordered_set>

class StreamCode;
struct VoiceLoop;

/// Where a poly section ends, and the voices' sum enters the mono section: see VoiceLoop.
class CInstPolyToMono : public CInst {
public:
    struct Survey {
        std::unordered_set<const CInst*> members; ///< like the source, only ever compared
        const CInst* source = nullptr;            ///< the one upstream
    };

    using CInst::CInst;

    virtual bool IsFirstChannelOnly() const { return false; }

    /// Lays the section out by itself, to learn what belongs to it.
    Survey SurveySection();
    /// Whether that allocation came by from a sink.
    bool IsPlacedBy(int allocationId) const { return m_allocation.HasSeen(allocationId); }
    /// The loop that the next pass over the mono code is to write. In any other the component is silent.
    void SetLoop(const std::shared_ptr<VoiceLoop>& loop) { m_loop = loop; }
    void vCompile(int id, StreamCode& code);
    void AnnounceListing();

    std::string GetHelp() const override;
    void Register() override;
    void Unregister() override;
    void Refresh() override { L2R_ReLinkAll(NewTriggerId(), 0); }

    void R2L_AllocateOffsets(int id, DataLayout& layout, int out) override;
    int R2L_GetOffset(int out) override { return m_monoOffset; }
    void R2L_Compile(int id, int stage, CodeBuffer& code, int out) override;
    std::string R2L_GetString(int id, CInstReference* reference, int out) override;

    void L2R_GetCompileInsts(int id, InstList& found, int in) override;
    void L2R_ReLink(int id, int in) override;
    void L2R_ReLinkAll(int id, int in) override;

private:
    std::weak_ptr<VoiceLoop> m_loop;
    int m_monoOffset = 0;
    bool m_hasSecondSource = false, m_lacksVoices = false;
    int m_sectionDataSize = 0;
    OncePerId m_allocation, m_collection;
};

/// Runs only the first sound process and keeps its lanes apart, so that a mono consumer hears only the first voice.
class CInstFirstChannelPolyToMono final : public CInstPolyToMono {
public:
    using CInstPolyToMono::CInstPolyToMono;

    bool IsFirstChannelOnly() const override { return true; }
};
