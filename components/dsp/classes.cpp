#include "components/dsp/classes.h"

#include "components/dsp/conversions/conversions.h"
#include "components/dsp/conversions/probes.h"
#include "components/dsp/envelopes/adsr.h"
#include "components/dsp/envelopes/envelope_control.h"
#include "components/dsp/filters/biquads.h"
#include "components/dsp/filters/dezippers.h"
#include "components/dsp/filters/glide.h"
#include "components/dsp/maths/arithmetic.h"
#include "components/dsp/maths/pitch_to_freq.h"
#include "components/dsp/maths/table_maths.h"
#include "components/dsp/oscillators/generators.h"
#include "components/dsp/oscillators/wavetable_oscillators.h"

std::span<const ClassEntry> GetDspClasses()
{
    // clang-format off
    static constexpr std::initializer_list<ClassEntry> kClasses = {
        CLASS(CInstDezip),
        CLASS(CInstDezip2),
        CLASS(CInstDynAdd),
        CLASS(CInstDynAddInt),
        CLASS(CInstDynDiv),
        CLASS(CInstDynFilter2P2Z),
        CLASS(CInstDynFilterCoefs),
        CLASS(CInstDynImpulse),
        CLASS(CInstDynMathCosine),
        CLASS(CInstDynMathSine),
        CLASS(CInstDynMathTan),
        CLASS(CInstDynMax),
        CLASS(CInstDynMin),
        CLASS(CInstDynMult),
        CLASS(CInstDynOneOverX),
        CLASS(CInstDynRamp),
        CLASS(CInstDynSine),
        CLASS(CInstDynSub),
        CLASS(CInstFilterLP),
        CLASS(CInstFloatToPoly),
        CLASS(CInstGlide),
        CLASS(CInstIntToPolyInt),
        CLASS(CInstMonoToFloat),
        CLASS(CInstMonoToGraph2),
        CLASS(CInstPitchToFreq),
        CLASS(CInstPolyADSR2),
        CLASS(CInstPolyADSR2Trig),
        CLASS(CInstPolyADSRsr),
        CLASS(CInstPolyADSRsrStage),
        CLASS(CInstPolyIntToPoly),
        CLASS(CInstPolySaw),
        CLASS(CInstPolySaw2),
        CLASS(CInstPolySawDB),
        CLASS(CInstPolySawNI),
        CLASS(CInstPolyToPoly),
        CLASS(CInstPolyToPolyInt),
        CLASS(CInstPolyTri),
    };
    // clang-format on
    return kClasses;
}
