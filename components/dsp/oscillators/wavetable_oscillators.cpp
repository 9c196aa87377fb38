#include "components/dsp/oscillators/wavetable_oscillators.h"

#include "components/dsp/code_text.h"
#include "components/dsp/oscillators/table_steps.h"

namespace {

TableShape ShapeOf(std::string_view table)
{
    return {table, kWavetableWaveSize, kWavetableWaves - 1};
}

constexpr const char* kInterpolating = R"(
    {declarations}
    {load phase}

    movaps xmm0,in0;
    {count rows}
    {round to row}

    movaps xmm0,xmm1; addps xmm0,in1; mulps xmm0,mult;
    movaps out0,xmm0;                                       // the position in the row waits here
    {neighbours}
    {fractions}
    {interpolate}

    {advance phase}
)";

// From the frequency in xmm0 to the row. Half a row less makes the rounding go down.
constexpr const char* kAllThatFit = "rcpps xmm0,xmm0; minps xmm0,max; addps xmm0,half;";
constexpr const char* kHalfAsMany = "mulps xmm0,two; rcpps xmm0,xmm0; minps xmm0,max; addps xmm0,half;";
constexpr const char* kTwiceAsMany = "rcpps xmm0,xmm0; mulps xmm0,two; minps xmm0,max; addps xmm0,half;";
/// Row r of the triangle ends with harmonic 2r - 1.
constexpr const char* kAllOddThatFit = "mulps xmm0,two; rcpps xmm0,xmm0; minps xmm0,max;";

std::string Interpolating(std::string_view table, std::string_view countRows)
{
    const std::string text =
        Fill(kInterpolating,
             {{"load phase", LoadPhase("in2")}, {"count rows", countRows}, {"advance phase", AdvancePhase("h")}});
    return FillTableSteps(text, ShapeOf(table));
}

constexpr const char* kNearest = R"(
    float var=0.0; float one=1.0; float waveIndex=0.0; float mult=2048; float half=-0.5; float max=255; float two=2.0;

    movaps xmm0,in0; mulps xmm0,two; rcpps xmm0,xmm0; minps xmm0,max; addps xmm0,half;
    movaps waveIndex,xmm0;
    fld waveIndex[0];   fld waveIndex[1];   fld waveIndex[2];   fld waveIndex[3];
    fistp waveIndex[3]; fistp waveIndex[2]; fistp waveIndex[1]; fistp waveIndex[0];
    {row offsets}

    movaps xmm0,in0; addps xmm0,var;                        // the phase advances before the read
    {wrap and keep}

    addps xmm0,in1; mulps xmm0,mult;
    movaps out0,xmm0;
    fld out0[0];   fld out0[1];   fld out0[2];   fld out0[3];
    fistp out0[3]; fistp out0[2]; fistp out0[1]; fistp out0[0];
    {read}
)";

constexpr const char* kRead = R"(
    mov eax,out0[#]; and eax,2047; shl eax,2; add eax,sawtooth; add eax,waveIndex[#]; fld [eax]; fstp out0[#];
)";

} // namespace

CInstPolySaw::CInstPolySaw(const Placement& placement) : Oscillator(placement)
{
    Recompile(Interpolating("sawtooth", kAllThatFit));
}

CInstPolySaw2::CInstPolySaw2(const Placement& placement) : Oscillator(placement)
{
    Recompile(Interpolating("sawtooth", kHalfAsMany));
}

CInstPolySawDB::CInstPolySawDB(const Placement& placement) : Oscillator(placement)
{
    Recompile(Interpolating("sawtooth", kTwiceAsMany));
}

CInstPolyTri::CInstPolyTri(const Placement& placement) : Oscillator(placement)
{
    Recompile(Interpolating("triangle", kAllOddThatFit));
}

CInstPolySawNI::CInstPolySawNI(const Placement& placement) : Oscillator(placement)
{
    Recompile(FillTableSteps(Fill(kNearest, {{"wrap and keep", kWrapAndKeepPhase}, {"read", ForEachLane(kRead)}}),
                             ShapeOf("sawtooth")));
}
