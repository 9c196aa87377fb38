/// Arithmetic, comparisons and logic on the values of the event world.
#pragma once

#include "components/data/operator.h"

#include <cmath>
#include <limits>

// clang-format off
OPERATOR(CInstFloatAdd,          float, (float a, float b), a + b);
OPERATOR(CInstFloatSub,          float, (float a, float b), a - b);
OPERATOR(CInstFloatMult,         float, (float a, float b), a * b);
OPERATOR(CInstFloatDiv,          float, (float a, float b), b == 0 ? INFINITY : a / b);
OPERATOR(CInstFloatMax,          float, (float a, float b), b < a ? a : b);
OPERATOR(CInstFloatMin,          float, (float a, float b), b > a ? a : b);
OPERATOR(CInstFloatAbs,          float, (float a),          std::abs(a));
OPERATOR(CInstFloatInv,          float, (float a),          0 - a);
OPERATOR(CInstFloatInvert,       float, (float a),          a == 0 ? std::numeric_limits<float>::max() : 1 / a);

// The smallest int divided by -1 would trap the processor.
OPERATOR(CInstIntAdd,            int,   (int a, int b),     a + b);
OPERATOR(CInstIntSub,            int,   (int a, int b),     a - b);
OPERATOR(CInstIntMult,           int,   (int a, int b),     a * b);
OPERATOR(CInstIntDiv,            int,   (int a, int b),     b == 0 ? 0 : b == -1 ? -a : a / b);
OPERATOR(CInstIntModulo,         int,   (int a, int b),     b == 0 || b == -1 ? 0 : a % b);
OPERATOR(CInstIntMax,            int,   (int a, int b),     std::max(a, b));
OPERATOR(CInstIntMin,            int,   (int a, int b),     std::min(a, b));
OPERATOR(CInstIntAnd,            int,   (int a, int b),     a & b);
OPERATOR(CInstIntShiftLeft,      int,   (int a, int b),     a << (b & 31));
OPERATOR(CInstIntShiftRight,     int,   (int a, int b),     a >> (b & 31));
OPERATOR(CInstIntAbs,            int,   (int a),            a < 0 ? -a : a);
OPERATOR(CInstIntInv,            int,   (int a),            -a);

OPERATOR(CInstCompFloat,         bool,  (float a, float b), a == b);
OPERATOR(CInstLess,              bool,  (float a, float b), a < b);
OPERATOR(CInstFloatLessEqual,    bool,  (float a, float b), a <= b);
OPERATOR(CInstFloatGreater,      bool,  (float a, float b), a > b);
OPERATOR(CInstFloatGreaterEqual, bool,  (float a, float b), a >= b);
OPERATOR(CInstCompInt,           bool,  (int a, int b),     a == b);
OPERATOR(CInstIntLess,           bool,  (int a, int b),     a < b);
OPERATOR(CInstIntLessEqual,      bool,  (int a, int b),     a <= b);
OPERATOR(CInstIntGreater,        bool,  (int a, int b),     a > b);
OPERATOR(CInstIntGreaterEqual,   bool,  (int a, int b),     a >= b);
OPERATOR(CInstBoolNot,           bool,  (bool a),           !a);
// clang-format on

// These two don't pull their second input when the first has decided.

class CInstBooleanAnd : public CInstOperator {
    using CInstOperator::CInstOperator;
    bool R2L_GetBoolean(int id, int out) override { return In(0).GetBoolean(id) && In(1).GetBoolean(id); }
};

class CInstBooleanOr : public CInstOperator {
    using CInstOperator::CInstOperator;
    bool R2L_GetBoolean(int id, int out) override { return In(0).GetBoolean(id) || In(1).GetBoolean(id); }
};
