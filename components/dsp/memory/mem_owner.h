#pragma once

#include "components/dsp/memory/mem.h"
#include "model/inst.h"

/// A component whose first output is a mem of its own.
class MemOwner : public CInst {
public:
    using CInst::CInst;

    void Refresh() override { Out(0).SendTrigger(NewTriggerId()); }
    CMem* R2L_GetMem(int id, int out) override { return GetMem(); }

protected:
    /// Null when it has none.
    CMem* GetMem() const { return m_pMem.get(); }

    /// Triggers these of its outputs before the old mem goes.
    void Replace(std::unique_ptr<CMem> mem, int id, std::initializer_list<int> outputs = {0})
    {
        std::swap(m_pMem, mem);
        TriggerOutputs(id, outputs);
    }

private:
    std::unique_ptr<CMem> m_pMem;
};
