#pragma once

#include "model/inst.h"
#include "model/wiring/data_layout.h"
#include "platform/memory/low_memory.h"

#include <memory>
#include <unordered_set>

class StreamCode;
struct ProcessTable;

/// Where a poly section ends. What lies upstream is compiled into a function of its own; into the mono code goes a loop
/// that calls this function once for every sound process, and adds up the lanes that are heard.
class CInstPolyToMono : public CInst {
public:
    /// What the loop names by address.
    struct Loop {
        int pass = -1; ///< the one that compiles the mono code; in any other the component is silent
        LowPtr<uint8_t> monoBlock;
        LowPtr<const ProcessTable> processes;
    };

    explicit CInstPolyToMono(const Placement& placement);

    virtual bool IsFirstChannelOnly() const { return false; }

    // What the StreamCompiler asks, in this order

    /// Lays the section out by itself, to learn what belongs to it.
    void Survey();
    /// Places the section among the others.
    void vAllocateOffsets(int id, DataLayout& layout);
    /// The source upstream plays it. Where there is none, any that is linked to the section may.
    bool Accepts(const CInst& source) const { return !m_source || m_source == &source; }
    /// Whether a voice needs the slot to run the section.
    bool Needs(const DataLayout::Slot& slot) const
    {
        return slot.offset < m_sectionEnd && m_members.contains(slot.owner);
    }
    /// Whether that allocation came by from a sink.
    bool IsPlacedBy(int allocationId) const { return m_allocation.HasSeen(allocationId); }
    /// Answers the code that the loop will call, still empty.
    std::shared_ptr<StreamCode> PrepareLoop(const Loop& loop);
    /// Where in the mono code it stands; nowhere, when the routing passes it by.
    std::optional<int> GetLoopPosition() const { return m_loopPosition; }
    void vCompile(int id, StreamCode& code);
    void GatherSection(int id, CPolySection& section) { In(0).InitData(id, section); }
    void AnnounceListing();

    // What the FastCode asks afterwards, of one whose loop stands somewhere

    int GetLoopSize() const { return m_loopSize; }
    /// What it adds up.
    int GetPolyOffset() const { return m_polyOffset; }
    const StreamCode& GetSectionCode() const { return *m_code.lock(); }
    /// Where the sums of the lanes lie when the processes have run ahead: `count` vectors, a power of two, of which the
    /// first is for the sample whose number is in that cell.
    struct Sums {
        LowPtr<const float> vectors;
        int count;
        LowPtr<const int32_t> firstSample;
    };
    /// The loop by which they can do so.
    void CompileRunningAhead(const Sums& sums, CodeBuffer& code) const;
    /// What then stands in its place.
    void CompileReading(const Sums& sums, CodeBuffer& code) const;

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
    void CompileLoop(const std::string& finish, CodeBuffer& code) const;

    Loop m_loop;
    std::weak_ptr<StreamCode> m_code;
    std::optional<int> m_loopPosition;
    int m_loopSize = 0;
    int m_polyOffset = 0;
    int m_monoOffset = 0;
    std::unordered_set<const CInst*> m_members; ///< like the source, only ever compared
    const CInst* m_source = nullptr;
    bool m_hasSecondSource = false;
    int m_sectionDataSize = 0;
    int m_sectionEnd = 0;
    OncePerId m_allocation, m_collection;
};

/// Runs only the first sound process and keeps its lanes apart, so that a mono consumer hears only the first voice.
class CInstFirstChannelPolyToMono final : public CInstPolyToMono {
public:
    using CInstPolyToMono::CInstPolyToMono;

    bool IsFirstChannelOnly() const override { return true; }
};
