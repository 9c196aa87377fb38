#include "components/dsp/typed_inputs.h"

#include "model/wiring/stream_types.h"

void TypedInputs::L2R_ReLinkAll(int id, int in)
{
    if (m_relinkPass.HasSeen(id))
        return;
    CInst::L2R_ReLinkAll(id, in);
    DemandTypes();
}

void TypedInputs::DemandTypes()
{
    const int request = NewTriggerId();
    for (const auto& input : Inputs())
        if (const ConnectorType type = DeclaredType(*input); ClaimOf(type) > 0)
            input->SetInOutType(request, type);
}
