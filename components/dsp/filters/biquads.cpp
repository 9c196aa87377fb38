#include "components/dsp/filters/biquads.h"

#include "components/dsp/code_text.h"

namespace {

/// The low-pass by the bilinear transform.
constexpr const char* kCoefficients = R"(
    float qmin=0.001;   // at 0 the state would stop being a number, and with it the whole mix

    {every fourth sample}
        movaps xmm0,{cutoff}; minps xmm0,vmax; maxps xmm0,vmin; mulps xmm0,mult; mulps xmm0,four;
        movaps sin,xmm0;
        {look up sin}
        movaps xmm0,{cutoff}; minps xmm0,vmax; maxps xmm0,vmin; mulps xmm0,mult; mulps xmm0,four; addps xmm0,add;
        movaps cos,xmm0;
        {look up cos}
        movaps xmm0,cos; rcpps xmm0,xmm0; movaps cos,xmm0;
        movaps xmm7,sin; movaps xmm1,cos; mulps xmm7,xmm1;                          // K = tan(cutoff pi / 2)

        movaps xmm0,xmm7; mulps xmm0,xmm0;                                          // K K
        movaps xmm1,{resonance}; maxps xmm1,qmin; rcpps xmm1,xmm1; mulps xmm1,xmm7; // R = K / Q
        movaps xmm2,xmm0; addps xmm2,one;
        movaps xmm3,xmm2; addps xmm3,xmm1; movaps xmm4,xmm3; rcpps xmm3,xmm3;       // N = 1 / (K K + 1 + R)

        // One step of Newton's method. At a low cutoff, the 12 bits of the estimate put the level out by many decibels.
        mulps xmm4,xmm3; movaps xmm5,two; subps xmm5,xmm4; mulps xmm3,xmm5;

        movaps xmm4,xmm3; mulps xmm4,xmm0;                                   movaps {a0},xmm4; movaps {a2},xmm4;
        mulps xmm4,two;                                                      movaps {a1},xmm4;
        movaps xmm5,xmm0; addps xmm5,mone; mulps xmm5,two; mulps xmm5,xmm3;  movaps {b1},xmm5;
        movaps xmm6,xmm1; mulps xmm6,mone; addps xmm6,xmm2; mulps xmm6,xmm3; movaps {b2},xmm6;
    end:
)";

/// Direct form II, into out0.
constexpr const char* kSection = R"(
    movaps xmm3,{b1}; mulps xmm3,{minus one};
    movaps xmm7,{b2}; mulps xmm7,{minus one};
    movaps xmm2,{state}2; mulps xmm2,xmm7;
    movaps xmm1,{state}1; mulps xmm1,xmm3;
    addps xmm1,xmm2; addps xmm1,{input};                    // w = x - b1 d1 - b2 d2

    movaps xmm4,{state}1; mulps xmm4,{a1};
    movaps xmm5,{state}2; mulps xmm5,{a2};
    movaps xmm6,xmm1; mulps xmm6,{a0};
    addps xmm6,xmm5; addps xmm6,xmm4;                       // y = a0 w + a2 d2 + a1 d1

    movaps xmm3,{state}1;
    addps xmm1,aa; addps xmm1,ss;                           // rounds away what would decay into denormal numbers
    movaps {state}1,xmm1;
    movaps {state}2,xmm3;
    movaps out0,xmm6;
)";

constexpr const char* kLowPassVariables = R"(
    float aa=1e-18; float ss=-1e-18;
    float one=1.0; float mone=-1.0; float two=2.0; float sin=0.0; float cos=0.0;
    float vmax=0.99; float vmin=0.005; float four=0.25; float mult=65536; float add=16384;
    float a0=0.0; float a1=0.0; float a2=0.0; float b1=0.0; float b2=0.0;
    float d1=0.0; float d2=0.0; float e1=0.0; float e2=0.0;
)";

constexpr const char* kCoefficientVariables = R"(
    float one=1.0; float mone=-1.0; float two=2.0; float sin=0.0; float cos=0.0;
    float vmax=0.997; float vmin=0.01; float four=0.25; float mult=65536; float add=16384;
)";

constexpr const char* kSectionVariables = R"(
    float aa=1e-18; float ss=-1e-18;
    float a0=0.0; float a1=0.0; float a2=0.0; float b1=0.0; float b2=0.0;
    float d1=0.0; float d2=0.0; float minus1=-1.0;
)";

std::string Coefficients(std::string_view cutoff, std::string_view resonance)
{
    return Fill(kCoefficients, {{"every fourth sample", kEveryFourthSample},
                                {"look up sin", LookUpSines("sin")},
                                {"look up cos", LookUpSines("cos")},
                                {"cutoff", cutoff},
                                {"resonance", resonance}});
}

std::string Section(std::string_view input, std::string_view state, std::string_view minusOne)
{
    return Fill(kSection, {{"input", input}, {"state", state}, {"minus one", minusOne}});
}

} // namespace

CInstFilterLP::CInstFilterLP(const Placement& placement) : CInstDynBase2(placement)
{
    const std::string sections = Section("in0", "d", "mone") + Section("out0", "e", "mone");
    const std::string text = kLowPassVariables + Coefficients("in1", "in2") + sections;
    Recompile(Fill(text, {{"a0", "a0"}, {"a1", "a1"}, {"a2", "a2"}, {"b1", "b1"}, {"b2", "b2"}}));
}

CInstDynFilterCoefs::CInstDynFilterCoefs(const Placement& placement) : CInstDynBase2(placement)
{
    const std::string text = kCoefficientVariables + Coefficients("in0", "in1");
    Recompile(Fill(text, {{"a0", "out0"}, {"a1", "out1"}, {"a2", "out2"}, {"b1", "out3"}, {"b2", "out4"}}));
}

CInstDynFilter2P2Z::CInstDynFilter2P2Z(const Placement& placement) : CInstDynBase2(placement)
{
    const std::string text = kSectionVariables + Section("in0", "d", "minus1");
    Recompile(Fill(text, {{"a0", "in1"}, {"a1", "in2"}, {"a2", "in3"}, {"b1", "in4"}, {"b2", "in5"}}));
}
