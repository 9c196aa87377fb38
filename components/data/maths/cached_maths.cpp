#include "components/data/maths/cached_maths.h"

#include <cmath>
#include <numbers>

void CInstCachedFunction::L2R_Trigger(int id, int)
{
    if (!m_trigger.Enter(id))
        return;
    m_result = Compute(id);
    Out(0).SendTrigger(id);
}

float CInstCachedFunction::R2L_GetFloat(int id, int)
{
    if (!m_result || (!m_trigger.HasSeen(id) && RecomputesFor(id)))
        m_result = Compute(id);
    return *m_result;
}

void CInstCachedFunction::OnInputLinksChanged(int)
{
    m_result.reset();
}

float CInstFloatMaths::Compute(int id)
{
    const double x = In(0).GetFloat(id);
    switch (GetKind()) {
    case Kind::Sin: return std::sin(x);
    case Kind::Cos: return std::cos(x);
    case Kind::Tan:
    case Kind::FloatTangent: return std::abs(x) < std::numbers::pi_v<float> / 2 ? std::tan(x) : 0;
    case Kind::SinInverse: return std::abs(x) <= 1 ? std::asin(x) : 0;
    case Kind::CosInverse: return std::abs(x) <= 1 ? std::acos(x) : 0;
    case Kind::TanInverse: return std::atan(x);
    case Kind::Sinh: return std::sinh(x);
    case Kind::Cosh: return std::cosh(x);
    case Kind::Tanh: return std::tanh(x);
    default: return 0;
    }
}

float CInstFloatLog::Compute(int id)
{
    const double x = In(0).GetFloat(id);
    return x > 0 ? std::log10(x) : 0;
}

float CInstFloatPow::Compute(int id)
{
    const double exponent = In(0).GetFloat(id);
    return std::pow(In(1).GetFloat(id), exponent);
}
