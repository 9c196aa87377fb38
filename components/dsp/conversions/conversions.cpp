#include "components/dsp/conversions/conversions.h"

CInstIntToPolyInt::CInstIntToPolyInt(const Placement& placement) : CInstDynBase2(placement)
{
    Recompile(m_value.LoadText() + "movaps out0,xmm0;");
}

void CInstIntToPolyInt::L2R_ReLinkAll(int id, int)
{
    if (m_relinkPass.Enter(id))
        In(0).SetInOutType(NewTriggerId(), ConnectorType::Poly);
}

CInstFloatToPoly::CInstFloatToPoly(const Placement& placement) : CInstDynBase2(placement)
{
    Recompile("stage 0;" + m_value.LoadText() + "movaps out0,xmm0;");
}

CInstPolyIntToPoly::CInstPolyIntToPoly(const Placement& placement) : CInstDynBase2(placement)
{
    Recompile("cvtdq2ps xmm0,in0; movaps out0,xmm0;");
}

CInstPolyToPolyInt::CInstPolyToPolyInt(const Placement& placement) : CInstDynBase2(placement)
{
    Recompile("cvtps2dq xmm0,in0; movaps out0,xmm0;");
}

void CInstPolyToPolyInt::R2L_SetInOutType(int id, ConnectorType type, int)
{
    if (m_typeRequest.Enter(id))
        In(0).SetInOutType(id, type);
}
