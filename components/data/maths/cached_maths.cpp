#include "components/data/maths/cached_maths.h"

#include "catalogue/kinds.h"

#include <numbers>

float CInstFloatMaths::Function(double x) const
{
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
