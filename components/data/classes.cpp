#include "components/data/classes.h"

#include "components/data/maths/cached_maths.h"
#include "components/data/maths/maths.h"
#include "components/data/routing/bus_ends.h"
#include "components/data/routing/router.h"
#include "components/data/strings/format_string.h"
#include "components/data/triggers/gates.h"

std::span<const ClassEntry> GetDataClasses()
{
    // clang-format off
    static constexpr std::initializer_list<ClassEntry> kClasses = {
        CLASS(CInstFloatAdd),
        CLASS(CInstFloatSub),
        CLASS(CInstFloatMult),
        CLASS(CInstFloatDiv),
        CLASS(CInstFloatMax),
        CLASS(CInstFloatMin),
        CLASS(CInstFloatAbs),
        CLASS(CInstFloatInv),
        CLASS(CInstFloatInvert),
        CLASS(CInstIntAdd),
        CLASS(CInstIntSub),
        CLASS(CInstIntMult),
        CLASS(CInstIntDiv),
        CLASS(CInstIntModulo),
        CLASS(CInstIntMax),
        CLASS(CInstIntMin),
        CLASS(CInstIntAnd),
        CLASS(CInstIntShiftLeft),
        CLASS(CInstIntShiftRight),
        CLASS(CInstIntAbs),
        CLASS(CInstIntInv),
        CLASS(CInstCompFloat),
        CLASS(CInstLess),
        CLASS(CInstFloatLessEqual),
        CLASS(CInstFloatGreater),
        CLASS(CInstFloatGreaterEqual),
        CLASS(CInstCompInt),
        CLASS(CInstIntLess),
        CLASS(CInstIntLessEqual),
        CLASS(CInstIntGreater),
        CLASS(CInstIntGreaterEqual),
        CLASS(CInstBoolNot),
        CLASS(CInstBooleanAnd),
        CLASS(CInstBooleanOr),
        CLASS(CInstFloatMaths),
        CLASS(CInstFloatTan),
        CLASS(CInstFloatLog),
        CLASS(CInstFloatPow),
        CLASS(CInstFormatString),
        CLASS(CInstBSwitchTrig),
        CLASS(CInstTSwitchFloat),
        CLASS(CInstBusGroup),
        CLASS(CInstBusEnd),
        CLASS(CInstNSelIn),
        CLASS(CInstMultiplexer),
    };
    // clang-format on
    return kClasses;
}
