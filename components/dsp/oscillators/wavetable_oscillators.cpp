#include "components/dsp/oscillators/wavetable_oscillators.h"

#include "asm/instruction_set.h"
#include "components/dsp/code_text.h"

namespace {

// A table has 256 rows of 2,048 floats, so a row's offset is its number shifted by 13.

constexpr const char* kInterpolating = R"(
    float var=0.0; float one=1.0; float waveIndex=0.0; float mult=2048;
    float half=-0.5; float h=0.5; float max=255; float two=2.0;
    float iLower=0.0; float iUpper=0.0; float fRest=0.0; float fUpper=0.0; float fLower=0.0;
    {integer constants}
    {load phase}

    movaps xmm0,in0;
    {count rows}
    {round to row}

    movaps xmm0,xmm1; addps xmm0,in1; mulps xmm0,mult;
    movaps out0,xmm0;                                       // the position in the row waits here
    {round to neighbours}
    {fractions}
    {read and interpolate}

    {advance phase}
)";

/// How far the position lies before its nearest entry.
constexpr const char* kFraction = R"(
    fld out0[#]; fist fRest[#]; fild fRest[#]; fxch; fsub; fstp fRest[#];
)";

constexpr const char* kReadAndInterpolate = R"(
    mov eax,iLower[#]; and eax,2047; shl eax,2; add eax,{table}; add eax,waveIndex[#]; fld [eax]; fstp fLower[#];
    mov eax,iUpper[#]; and eax,2047; shl eax,2; add eax,{table}; add eax,waveIndex[#]; fld [eax]; fstp fUpper[#];
    fld fLower[#]; fld fLower[#]; fld fUpper[#]; fsub; fld fRest[#]; fmul; fadd; fstp out0[#];
)";

constexpr const char* kRowOffset = "mov eax,waveIndex[#]; and eax,255; shl eax,13; mov waveIndex[#],eax;";

/// The steps that turn floats into integers.
struct Rounding {
    std::string constants, toRow, toNeighbours;
};

Rounding RoundingBySse2()
{
    return {.constants = "int tff=255; int iOne=1;",
            .toRow = "cvtps2dq xmm2,xmm0; pand xmm2,tff; pslld xmm2,13; movaps waveIndex,xmm2;",
            .toNeighbours = "cvtps2dq xmm2,xmm0; movaps iLower,xmm2; paddd xmm2,iOne; movaps iUpper,xmm2;"};
}

Rounding RoundingByX87()
{
    return {.toRow = "movaps waveIndex,xmm0;" + ForEachLane("fld waveIndex[#]; fistp waveIndex[#];") +
                     ForEachLane(kRowOffset),
            .toNeighbours =
                ForEachLane("fld out0[#]; fistp iLower[#]; mov eax,iLower[#]; add eax,1; mov iUpper[#],eax;")};
}

// From the frequency in xmm0 to the row. Half a row less makes the rounding go down.
constexpr const char* kAllThatFit = "rcpps xmm0,xmm0; minps xmm0,max; addps xmm0,half;";
constexpr const char* kHalfAsMany = "mulps xmm0,two; rcpps xmm0,xmm0; minps xmm0,max; addps xmm0,half;";
constexpr const char* kTwiceAsMany = "rcpps xmm0,xmm0; mulps xmm0,two; minps xmm0,max; addps xmm0,half;";
/// Row r of the triangle ends with harmonic 2r - 1.
constexpr const char* kAllOddThatFit = "mulps xmm0,two; rcpps xmm0,xmm0; minps xmm0,max;";

std::string Interpolating(std::string_view table, std::string_view countRows)
{
    const Rounding rounding = HasSse2() ? RoundingBySse2() : RoundingByX87();
    return Fill(kInterpolating, {{"integer constants", rounding.constants},
                                 {"load phase", LoadPhase("in2")},
                                 {"count rows", countRows},
                                 {"round to row", rounding.toRow},
                                 {"round to neighbours", rounding.toNeighbours},
                                 {"fractions", ForEachLane(kFraction)},
                                 {"read and interpolate", ForEachLane(kReadAndInterpolate)},
                                 {"table", table},
                                 {"advance phase", AdvancePhase("h")}});
}

constexpr const char* kNearest = R"(
    float var=0.0; float one=1.0; float waveIndex=0.0; float mult=2048; float half=-0.5; float max=255; float two=2.0;

    movaps xmm0,in0; mulps xmm0,two; rcpps xmm0,xmm0; minps xmm0,max; addps xmm0,half;
    movaps waveIndex,xmm0;
    fld waveIndex[0];   fld waveIndex[1];   fld waveIndex[2];   fld waveIndex[3];
    fistp waveIndex[3]; fistp waveIndex[2]; fistp waveIndex[1]; fistp waveIndex[0];
    {row offsets}

    movaps xmm0,in0; addps xmm0,var;                        // the phase advances before the read
    movaps xmm1,xmm0; cmpps xmm1,one,5; andps xmm1,one; subps xmm0,xmm1;
    movaps var,xmm0;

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

CInstPolySaw::CInstPolySaw(const Placement& placement) : CInstDynBase2(placement)
{
    Recompile(Interpolating("sawtooth", kAllThatFit));
}

CInstPolySaw2::CInstPolySaw2(const Placement& placement) : CInstDynBase2(placement)
{
    Recompile(Interpolating("sawtooth", kHalfAsMany));
}

CInstPolySawDB::CInstPolySawDB(const Placement& placement) : CInstDynBase2(placement)
{
    Recompile(Interpolating("sawtooth", kTwiceAsMany));
}

CInstPolyTri::CInstPolyTri(const Placement& placement) : CInstDynBase2(placement)
{
    Recompile(Interpolating("triangle", kAllOddThatFit));
}

CInstPolySawNI::CInstPolySawNI(const Placement& placement) : CInstDynBase2(placement)
{
    Recompile(Fill(kNearest, {{"row offsets", ForEachLane(kRowOffset)}, {"read", ForEachLane(kRead)}}));
}
