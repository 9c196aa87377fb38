#include "components/data/classes.h"

#include "components/data/arrays/array_maths.h"
#include "components/data/arrays/biquad_response.h"
#include "components/data/arrays/containers.h"
#include "components/data/arrays/float_stores.h"
#include "components/data/arrays/reshaping.h"
#include "components/data/arrays/spectra.h"
#include "components/data/arrays/stream_arrays.h"
#include "components/data/flow/sample_and_hold.h"
#include "components/data/flow/switches.h"
#include "components/data/maths/any_maths.h"
#include "components/data/maths/cached_maths.h"
#include "components/data/maths/maths.h"
#include "components/data/maths/pitch.h"
#include "components/data/maths/random_number.h"
#include "components/data/messages/debugging.h"
#include "components/data/messages/message_box.h"
#include "components/data/parsers/rule_components.h"
#include "components/data/routing/bus_ends.h"
#include "components/data/routing/matrix.h"
#include "components/data/routing/router.h"
#include "components/data/strings/format_string.h"
#include "components/data/strings/string_arrays.h"
#include "components/data/strings/strings.h"
#include "components/data/triggers/counters.h"
#include "components/data/triggers/gates.h"
#include "components/data/triggers/slide.h"
#include "components/data/triggers/state_machine.h"
#include "components/data/triggers/trigger_button.h"
#include "components/data/triggers/trigger_thread.h"

std::span<const ClassEntry> GetDataClasses()
{
    // clang-format off
    static constexpr std::initializer_list<ClassEntry> kClasses = {
        CLASS(CInstAllAdd),
        CLASS(CInstAllDiv),
        CLASS(CInstAllModulus),
        CLASS(CInstAllMult),
        CLASS(CInstAsciiToString),
        CLASS(CInstBSelFloat),
        CLASS(CInstBSelInt),
        CLASS(CInstBSelString),
        CLASS(CInstBSwitchTrig),
        CLASS(CInstBiquadFreq),
        CLASS(CInstBiquadPhase),
        CLASS(CInstBoolNot),
        CLASS(CInstBoolToTriggerDown),
        CLASS(CInstBoolToTriggerUp),
        CLASS(CInstBooleanAnd),
        CLASS(CInstBooleanOr),
        CLASS(CInstBusEnd),
        CLASS(CInstBusGroup),
        CLASS(CInstButtonTrigger),
        CLASS(CInstCodeToString),
        CLASS(CInstCompFloat),
        CLASS(CInstCompInt),
        CLASS(CInstCompString),
        CLASS(CInstConvFloatToString),
        CLASS(CInstCounter),
        CLASS(CInstCounterUpDown),
        CLASS(CInstCrash),
        CLASS(CInstCustomGraph),
        CLASS(CInstCustomParser),
        CLASS(CInstDebug),
        CLASS(CInstDebugString),
        CLASS(CInstFloatAbs),
        CLASS(CInstFloatAdd),
        CLASS(CInstFloatArray),
        CLASS(CInstFloatArray2),
        CLASS(CInstFloatArrayAdd),
        CLASS(CInstFloatArrayAddArray),
        CLASS(CInstFloatArrayDraw),
        CLASS(CInstFloatArrayHistory),
        CLASS(CInstFloatArrayMult),
        CLASS(CInstFloatArrayMultArray),
        CLASS(CInstFloatArrayResample),
        CLASS(CInstFloatArraySection),
        CLASS(CInstFloatArrayShift),
        CLASS(CInstFloatDiv),
        CLASS(CInstFloatGetAt),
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
        CLASS(CInstFloatPitchToFreq),
        CLASS(CInstFloatPow),
        CLASS(CInstFloatRand),
        CLASS(CInstFloatSmooth),
        CLASS(CInstFloatStack),
        CLASS(CInstFloatSub),
        CLASS(CInstFloatTan),
        CLASS(CInstFloatToTrigger),
        CLASS(CInstFloatTrigStop),
        CLASS(CInstFormatString),
        CLASS(CInstGraphFFT),
        CLASS(CInstGraphFFTRI),
        CLASS(CInstGraphIFFTRI),
        CLASS(CInstGraphLog),
        CLASS(CInstGraphMax),
        CLASS(CInstGraphNorm),
        CLASS(CInstGraphSort),
        CLASS(CInstGraphSum),
        CLASS(CInstGraphToFloat),
        CLASS(CInstGraphToPA),
        CLASS(CInstGraphToPoly),
        CLASS(CInstHexToInt),
        CLASS(CInstIntAbs),
        CLASS(CInstIntAdd),
        CLASS(CInstIntAnd),
        CLASS(CInstIntArray),
        CLASS(CInstIntDiv),
        CLASS(CInstIntGetAt),
        CLASS(CInstIntGreater),
        CLASS(CInstIntGreaterEqual),
        CLASS(CInstIntInv),
        CLASS(CInstIntLess),
        CLASS(CInstIntLessEqual),
        CLASS(CInstIntLoop),
        CLASS(CInstIntMax),
        CLASS(CInstIntMin),
        CLASS(CInstIntModulo),
        CLASS(CInstIntMult),
        CLASS(CInstIntShiftLeft),
        CLASS(CInstIntShiftRight),
        CLASS(CInstIntSub),
        CLASS(CInstIntToHex),
        CLASS(CInstIntTransition),
        CLASS(CInstLSwitchFloat),
        CLASS(CInstLSwitchGraph),
        CLASS(CInstLSwitchInt),
        CLASS(CInstLSwitchString),
        CLASS(CInstLess),
        CLASS(CInstLog),
        CLASS(CInstMagPhaseToRI),
        CLASS(CInstModMatrix),
        CLASS(CInstMonoToGraph),
        CLASS(CInstMsgBox),
        CLASS(CInstMsgLog),
        CLASS(CInstMultiplexer),
        CLASS(CInstNSelIn),
        CLASS(CInstNewLine),
        CLASS(CInstPolyToGraph),
        CLASS(CInstRItoMagPhase),
        CLASS(CInstRuleAction),
        CLASS(CInstRuleAlnum),
        CLASS(CInstRuleAlpha),
        CLASS(CInstRuleInt),
        CLASS(CInstRuleOptional),
        CLASS(CInstRuleOr),
        CLASS(CInstRulePlus),
        CLASS(CInstRuleRange),
        CLASS(CInstRuleReal),
        CLASS(CInstRuleSequence),
        CLASS(CInstRuleStar),
        CLASS(CInstRuleString),
        CLASS(CInstSleep),
        CLASS(CInstStateMachine),
        CLASS(CInstStringAdd),
        CLASS(CInstStringArray),
        CLASS(CInstStringArrayFind),
        CLASS(CInstStringArraySort),
        CLASS(CInstStringArraySplit),
        CLASS(CInstStringArrayToString),
        CLASS(CInstStringFind),
        CLASS(CInstStringGetAt),
        CLASS(CInstStringLength),
        CLASS(CInstStringReplace),
        CLASS(CInstStringSplit),
        CLASS(CInstStringSubStr),
        CLASS(CInstStringToAscii),
        CLASS(CInstStringToStringArray),
        CLASS(CInstSync),
        CLASS(CInstTSwitchArea),
        CLASS(CInstTSwitchFloat),
        CLASS(CInstTSwitchFloatArray),
        CLASS(CInstTSwitchInt),
        CLASS(CInstTSwitchIntArray),
        CLASS(CInstTSwitchString),
        CLASS(CInstTSwitchStringArray),
        CLASS(CInstTriggerDiv),
        CLASS(CInstTriggerThread),
    };
    // clang-format on
    return kClasses;
}
