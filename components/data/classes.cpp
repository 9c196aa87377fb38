#include "components/data/classes.h"

#include "components/data/maths/cached_maths.h"
#include "components/data/maths/maths.h"
#include "components/data/routing/bus_ends.h"
#include "components/data/routing/matrix.h"
#include "components/data/routing/router.h"
#include "components/data/strings/format_string.h"
#include "components/data/triggers/gates.h"

std::span<const ClassEntry> GetDataClasses()
{
    // clang-format off
    static constexpr std::initializer_list<ClassEntry> kClasses = {
        CLASS(CInstBSwitchTrig),
        CLASS(CInstBoolNot),
        CLASS(CInstBooleanAnd),
        CLASS(CInstBooleanOr),
        CLASS(CInstBusEnd),
        CLASS(CInstBusGroup),
        CLASS(CInstCompFloat),
        CLASS(CInstCompInt),
        CLASS(CInstFloatAbs),
        CLASS(CInstFloatAdd),
        CLASS(CInstFloatDiv),
        CLASS(CInstFloatGreater),
        CLASS(CInstFloatGreaterEqual),
        CLASS(CInstFloatInv),
        CLASS(CInstFloatInvert),
        CLASS(CInstFloatLessEqual),
        CLASS(CInstFloatLog),
        CLASS(CInstFloatMaths),
        CLASS(CInstFloatMax),
        CLASS(CInstFloatMin),
        CLASS(CInstFloatMult),
        CLASS(CInstFloatPow),
        CLASS(CInstFloatSub),
        CLASS(CInstFloatTan),
        CLASS(CInstFormatString),
        CLASS(CInstIntAbs),
        CLASS(CInstIntAdd),
        CLASS(CInstIntAnd),
        CLASS(CInstIntDiv),
        CLASS(CInstIntGreater),
        CLASS(CInstIntGreaterEqual),
        CLASS(CInstIntInv),
        CLASS(CInstIntLess),
        CLASS(CInstIntLessEqual),
        CLASS(CInstIntMax),
        CLASS(CInstIntMin),
        CLASS(CInstIntModulo),
        CLASS(CInstIntMult),
        CLASS(CInstIntShiftLeft),
        CLASS(CInstIntShiftRight),
        CLASS(CInstIntSub),
        CLASS(CInstLess),
        CLASS(CInstModMatrix),
        CLASS(CInstMultiplexer),
        CLASS(CInstNSelIn),
        CLASS(CInstTSwitchFloat),
    };
    // clang-format on
    return kClasses;
}
