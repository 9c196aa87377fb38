#pragma once

#include "components/dsp/memory/mem.h"
#include "components/dsp/typed_inputs.h"

#include <map>

/// The base of the stream components that work on one mem. Their code finds the block through cells, which it reads for
/// every sample: so another block needs no compile, unless it is laid out differently.
///
/// The code for one layout must never meet a block of another, and it runs until the compile is through. So each layout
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
    int R2L_GetInt(int id, int out) override { return CellsOf(m_layout)->lastIndex[0]; }

protected:
    MemStream(const Placement& placement, int layout = 0, int memInput = 0);

    /// A number that means what the subclass likes.
    int GetLayout() const { return m_layout; }
    virtual int LayoutOf(const CMem& mem) const { return m_layout; }
    /// The elements that the code may index. With none, it is as if there were no mem.
    virtual int CountElements(const CMem& mem) const = 0;

    /// For the layout as it is. These blanks are filled in:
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

    Low<Cells>& CellsOf(int layout) { return m_cells[layout]; }
    void Attach();
    void Publish(int layoutBefore);

    int m_layout;
    int m_memInput;
    std::map<int, Low<Cells>> m_cells;
    MemHold m_mem{[this](size_t) { Publish(m_layout); }};
};

/// The highest index as a float. Above 16,777,216 the nearest one could lie beyond the block.
float FloatLimit(int32_t lastIndex);
