#include "components/dsp/maths/pitch_to_freq.h"

#include "components/dsp/code_text.h"
#include "components/dsp/value_cell.h"
#include "model/synth.h"

namespace {

constexpr const char* kText = R"(
    float twelve=12.0; float over12=0.0833333358; float ln2=0.6931471825; float minus=-57.0; float one=1.0;
    float over2=0.5;            float over6=0.1666666716;   float over24=0.0416666679;  float over120=0.0083333338;
    float overf6=0.0013888889;  float overf7=0.0001984127;  float overf8=0.0000248016;  float overf9=0.0000027557;
    float overf10=0.0000002756; float overf11=0.0000000251; float overf12=0.0000000021;

    movaps xmm0,in0; addps xmm0,minus; mulps xmm0,over12; mulps xmm0,ln2;   // x

    // The exponential of x: xmm1 holds the powers, and xmm7 the sum.
    movaps xmm1,xmm0; movaps xmm7,xmm0; addps xmm7,one;
    mulps xmm1,xmm0; movaps xmm2,xmm1; mulps xmm2,over2;   addps xmm7,xmm2;
    mulps xmm1,xmm0; movaps xmm2,xmm1; mulps xmm2,over6;   addps xmm7,xmm2;
    mulps xmm1,xmm0; movaps xmm2,xmm1; mulps xmm2,over24;  addps xmm7,xmm2;
    mulps xmm1,xmm0; movaps xmm2,xmm1; mulps xmm2,over120; addps xmm7,xmm2;
    mulps xmm1,xmm0; movaps xmm2,xmm1; mulps xmm2,overf6;  addps xmm7,xmm2;
    mulps xmm1,xmm0; movaps xmm2,xmm1; mulps xmm2,overf7;  addps xmm7,xmm2;
    mulps xmm1,xmm0; movaps xmm2,xmm1; mulps xmm2,overf8;  addps xmm7,xmm2;
    mulps xmm1,xmm0; movaps xmm2,xmm1; mulps xmm2,overf9;  addps xmm7,xmm2;
    mulps xmm1,xmm0; movaps xmm2,xmm1; mulps xmm2,overf10; addps xmm7,xmm2;
    mulps xmm1,xmm0; movaps xmm2,xmm1; mulps xmm2,overf11; addps xmm7,xmm2;
    mulps xmm1,xmm0; movaps xmm2,xmm1; mulps xmm2,overf12; addps xmm7,xmm2;

    {load concert pitch}
    mulps xmm7,xmm0; mulps xmm7,over2;                                      // note 57 is an octave below it
    movaps out0,xmm7;
)";

/// The frequency of note 69. With one cell for a schematic, all its converters have one text, assembled once.
struct ConcertPitch : SynthService {
    static constexpr double kHertz = 440;

    explicit ConcertPitch(CSynth&) {}

    ValueCell<float> frequency;
};

} // namespace

CInstPitchToFreq::CInstPitchToFreq(const Placement& placement) : CInstDynBase2(placement)
{
    Recompile(Fill(kText, {{"load concert pitch", GetSynth().Service<ConcertPitch>().frequency.LoadText()}}));
}

void CInstPitchToFreq::OnSampleRateChange()
{
    GetSynth().Service<ConcertPitch>().frequency.Set(ConcertPitch::kHertz / (GetSynth().GetSampleRate() * 0.5));
}
