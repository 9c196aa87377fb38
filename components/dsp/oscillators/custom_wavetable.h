#pragma once

/// An oscillator of any shape, without aliasing. Its table has N / 2 rows of N floats, and row r is the cycle as its
/// first r harmonics give it.

#include "components/data/value_record.h"
#include "components/dsp/memory/mem_owner.h"
#include "components/dsp/samples/mem_stream.h"

/// Makes the table from the points of one cycle, of which it takes a power of two.
class CInstTableCustomUser final : public MemOwner {
public:
    using MemOwner::MemOwner;

    void Refresh() override { L2R_Trigger(NewTriggerId(), kCreate); }
    void L2R_Trigger(int id, int in) override;
    // Undo brings back the cycle that was played. A file has only the points.
    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

private:
    enum Input { kPoints, kCreate, kKeepDc };
    enum Output { kTable, kDone };

    FloatArray ReadCycle(int id);
    void MakeTable(int id);

    FloatArray m_cycle; ///< that the table was made from
    bool m_keepsDc = false;
    ValueRecord<FloatArray> m_record;
};

class CInstTableReadUser final : public MemStream {
public:
    explicit CInstTableReadUser(const Placement& placement) : MemStream(placement, kShortestRow, kTable)
    {
        WriteCode();
    }

private:
    enum Input { kFrequency, kPhase, kTable, kSync };
    static constexpr int kShortestRow = 2;

    void AllocateExtra(DataLayout& layout) override
    {
        MemStream::AllocateExtra(layout);
        layout.AddPhase(GetVariableOffset("var"));
    }
    int RowLengthOf(const CMem& mem) const override;
    int CountElements(const CMem& mem) const override { return mem.Floats().size() / GetRowLength(); }
    std::string Text() const override;
};
