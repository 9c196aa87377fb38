#pragma once

#include "components/dsp/memory/mem.h"
#include "components/dsp/typed_inputs.h"

#include <map>

/// The base of the stream components that work on one mem. Their code finds the block through cells, which it reads for
/// every sample: so another block needs no compile, unless its rows have another length.
///
/// The code for one length must never meet a block of another, and it runs until the compile is through. So each length
/// has cells of its own.
class MemStream : public TypedInputs {
public:
    void Refresh() override;
    void OnModuleLoaded() override { Refresh(); }
    void OnInputLinksChanged(int in) override { Attach(); }
    void L2R_Trigger(int id, int in) override;

    bool AlsoGives(ConnectorType type) const override
    {
        return type == ConnectorType::Float || type == ConnectorType::Int;
    }
    /// Of any output: the highest index.
    float R2L_GetFloat(int id, int out) override { return R2L_GetInt(id, out); }
    int R2L_GetInt(int id, int out) override { return CellsOf(m_rowLength)->lastIndex[0]; }

protected:
    MemStream(const Placement& placement, int rowLength = 1, int memInput = 0);

    /// In floats: a row is a frame of a wave, or one of a table's waves.
    int GetRowLength() const { return m_rowLength; }
    virtual int RowLengthOf(const CMem& mem) const { return m_rowLength; }
    /// The elements that the code may index. With none, it is as if there were no mem.
    virtual int CountElements(const CMem& mem) const = 0;
    /// Whether voices may read the same bytes. With the engine lock held.
    bool IsUsedByVoices() const noexcept { return m_uses.use_count() > 1; } // one is the mem's own
    void AllocateExtra(DataLayout& layout) override;

    /// For the row length as it is. These blanks are filled in:
    ///
    ///     {block}            the address of the cell that holds the block's, or 0
    ///     {load block}       what that cell holds, into EAX
    ///     {float limit}      the address of the highest index as four floats
    ///     {integer limit}    the same as four integers
    ///     {clamp integers}   from in1 into "waveindex", with "zero"
    virtual std::string Text() const = 0;
    /// A subclass's constructor ends with this.
    void WriteCode();

private:
    struct Cells {
        std::array<float, kLaneCount> floatLimit;
        std::array<int32_t, kLaneCount> lastIndex;
        LowPtr<uint8_t> block;
    };

    Low<Cells>& CellsOf(int rowLength) { return m_cells[rowLength]; }
    void Attach();
    void Publish(int lengthBefore);

    int m_rowLength;
    int m_memInput;
    std::map<int, Low<Cells>> m_cells;
    std::weak_ptr<const void> m_uses;  ///< of the mem to which the cells lead
    std::shared_ptr<const void> m_use; ///< one of them, while it runs in voices
    bool m_isInVoices = false;
    MemHold m_mem{[this](size_t) { Publish(m_rowLength); }};
};

/// The highest index as a float. Above 16,777,216 the nearest one could lie beyond the block.
float FloatLimit(int32_t lastIndex);
