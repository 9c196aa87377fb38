#include "components/dsp/envelopes/adsr.h"

#include "components/dsp/code_text.h"

#include <algorithm>

namespace {

// The four lanes are in different stages, so nothing branches: every stage is computed, and masks say where it counts.
// The comparisons: 1 is less, 2 less or equal, 5 not less.

constexpr const char* kVariables = R"(
    float attack=0.0005; float decay=-0.0005; float sustain=0.5; float release=-0.0001; float relSamples=-500;
    float value=0.0; float valueOff=0.0; float stage={first stage};
    float stageAttack=0.5; float stageDecay=1.5; float stageSustain=2.5; float stageRelease=3.5; float stageFree=4.5;
    float one=1.0; float zero=0.0; float half=0.5;
    float bcalculated=0.0; {fast release}
)";

/// Moves the level in xmm0 on by one step.
constexpr const char* kUpdate = R"(
    movaps xmm1,stage; {show stage}

    // Attack, where xmm4.
    movaps xmm2,xmm1; movaps xmm3,xmm1; cmpps xmm2,stageAttack,5; cmpps xmm3,stageDecay,2; andps xmm3,xmm2;
    movaps xmm4,xmm3;
    andps xmm3,attack; addps xmm0,xmm3;

    // Decay, where xmm5.
    movaps xmm2,xmm1; movaps xmm3,xmm1; cmpps xmm2,stageDecay,5; cmpps xmm3,stageSustain,2; andps xmm3,xmm2;
    movaps xmm5,xmm3;
    andps xmm3,decay; addps xmm0,xmm3;
    {stop at sustain}

    // Sustain.
    movaps xmm2,xmm1; movaps xmm3,xmm1; cmpps xmm2,stageSustain,5; cmpps xmm3,stageRelease,2; andps xmm3,xmm2;
    movaps xmm7,xmm3; andnps xmm7,xmm0; movaps xmm0,xmm7;
    andps xmm3,sustain; addps xmm0,xmm3;

    // Release, where xmm6.
    movaps xmm2,xmm1; movaps xmm3,xmm1; cmpps xmm2,stageRelease,5; cmpps xmm3,stageFree,2; andps xmm3,xmm2;
    movaps xmm6,xmm3;
    andps xmm2,release; addps xmm0,xmm2;

    // A stage that has reached its goal gives way to the next.
    movaps xmm2,xmm0; cmpps xmm2,one,5;     andps xmm2,xmm4; andps xmm2,one;
    movaps xmm3,xmm0; cmpps xmm3,sustain,2; andps xmm3,xmm5; andps xmm3,one;
    movaps xmm4,xmm0; cmpps xmm4,zero,2;    andps xmm4,xmm6; andps xmm4,one;
    {stage again} addps xmm1,xmm2; addps xmm1,xmm3; addps xmm1,xmm4;
    movaps stage,xmm1;

    // A release may begin at any level. In its first step, where xmm3, it works out the slope from there.
    movaps xmm2,xmm1; movaps xmm3,bcalculated; cmpps xmm3,half,2; andps xmm3,xmm6;
    movaps xmm4,value; movaps xmm5,relSamples; rcpps xmm5,xmm5; mulps xmm5,xmm4; andps xmm5,xmm3;
    movaps xmm4,release; movaps xmm6,xmm3; andnps xmm6,xmm4; addps xmm6,xmm5;
    {keep slope}
    movaps xmm5,xmm3; andps xmm5,one;
    movaps xmm4,bcalculated; movaps xmm6,xmm3; andnps xmm6,xmm4; addps xmm6,xmm5;
    movaps bcalculated,xmm6;

    // 0 after the end.
    movaps xmm2,xmm1; cmpps xmm2,stageFree,2; andps xmm0,xmm2;
    {limit}
)";

constexpr const char* kFastRelease = "float fastReleaseAmt={fast step}; float fastRelease=0.0;";

constexpr const char* kStopAtSustain = R"(
    movaps xmm7,xmm0; subps xmm7,sustain;
    movaps xmm6,xmm7; cmpps xmm6,zero,2; andps xmm6,xmm5; andps xmm6,xmm7; subps xmm0,xmm6;
)";

/// A voice that must make way has a steep one instead.
constexpr const char* kKeepSlope = R"(
    movaps xmm5,fastRelease; movaps xmm2,xmm5; movaps xmm4,fastReleaseAmt;
    andps xmm5,xmm4; andnps xmm2,xmm6; addps xmm5,xmm2;
    movaps release,xmm5;
)";

constexpr const char* kEverySample = R"(
    movaps xmm0,value;
    {update}
    movaps value,xmm0;
    movaps out0,xmm0;
)";

constexpr const char* kEveryFourth = R"(
    movaps xmm0,value;
    {every fourth sample}
        {update}
        movaps value,xmm0;
    end:
    movaps out0,xmm0;
)";

constexpr const char* kGated = R"(
    float gate=0.0; float trig=0.0; float atRelease=4.0; float bfirstTrig=0.0;

    // The gate was xmm0 and is xmm1; a fast release shuts it. It closes where xmm2, and opens where xmm4.
    movaps xmm0,gate;
    movaps xmm1,in5; movaps xmm2,fastRelease; andnps xmm2,xmm1; movaps xmm1,xmm2;
    movaps xmm2,xmm1; andnps xmm2,xmm0;
    movaps xmm4,xmm0; andnps xmm4,xmm1;

    // Closing releases.
    movaps xmm7,xmm2; andps xmm7,atRelease; maxps xmm7,stage;

    // Opening attacks, and so does a rising edge of Trig before the release: where xmm6.
    movaps xmm5,in6; movaps xmm6,trig; movaps trig,xmm5; andnps xmm6,xmm5;
    movaps xmm5,xmm7; cmpps xmm5,atRelease,1; andps xmm6,xmm5; andps xmm6,xmm0;
    orps xmm6,xmm4;
    movaps xmm3,bcalculated; movaps xmm5,xmm6; andnps xmm5,xmm3;
    movaps bcalculated,xmm5;                    // so that the next release works out a slope of its own
    movaps xmm5,one; andps xmm5,xmm6; andnps xmm6,xmm7; addps xmm6,xmm5;
    movaps stage,xmm6;

    movaps xmm0,bfirstTrig; orps xmm0,xmm4; movaps bfirstTrig,xmm0;
    movaps gate,xmm1;

    movaps xmm0,value;
    {update}
    movaps xmm1,bfirstTrig; andps xmm0,xmm1;    // silent until the gate has opened once
    movaps value,xmm0;
    movaps out0,xmm0;
)";

std::string Complete(std::string_view text, std::string_view firstStage, std::string_view fastStep)
{
    return Fill(kVariables + std::string(text), {{"first stage", firstStage},
                                                 {"fast release", kFastRelease},
                                                 {"fast step", fastStep},
                                                 {"every fourth sample", kEveryFourthSample},
                                                 {"update", kUpdate},
                                                 {"show stage", "movaps out1,xmm1;"},
                                                 {"stop at sustain", kStopAtSustain},
                                                 {"stage again", ""},
                                                 {"keep slope", kKeepSlope},
                                                 {"limit", "maxps xmm0,zero; minps xmm0,one;"}});
}

} // namespace

std::string AdsrControlText()
{
    return Fill(kVariables + std::string(kEveryFourth), {{"first stage", "1.0"},
                                                         {"fast release", ""},
                                                         {"every fourth sample", kEveryFourthSample},
                                                         {"update", kUpdate},
                                                         {"show stage", ""},
                                                         {"stop at sustain", ""},
                                                         {"stage again", "movaps xmm1,stage;"},
                                                         {"keep slope", "movaps release,xmm6;"},
                                                         {"limit", ""}});
}

Adsr::Adsr(const Placement& placement, Timing timing, std::string_view text)
    : CInstPolyADSRBase(placement), m_timing(timing)
{
    Recompile(text);
}

void Adsr::PolyEnvAttack(int id, CSoundProcess& process, int lane)
{
    const auto duration = [&](Input in) { return std::max(In(in).GetInt(id), m_timing.shortestDuration); };
    const int attack = duration(kAttack), decay = duration(kDecay), release = duration(kRelease);
    const float sustain = In(kSustain).GetFloat(id);
    const float step = m_timing.samplesPerUpdate;

    SetVariable(process, lane, "sustain", sustain);
    SetVariable(process, lane, "attack", step / attack);
    SetVariable(process, lane, "decay", -step * (1 - sustain) / decay);
    SetVariable(process, lane, "release", -step * std::max(sustain, 0.0f) / release);
    SetVariable(process, lane, "relSamples", -(release / m_timing.samplesPerUpdate));
}

void Adsr::PolyEnvRelease(int id, CSoundProcess& process, int lane)
{
    BindToVoice(process, lane, In(kHold).GetBoolean(id) ? Hold::UntilEndedAndKeyUp : Hold::Never);
}

CInstPolyADSRsr::CInstPolyADSRsr(const Placement& placement)
    : Adsr(placement, {.samplesPerUpdate = 1, .shortestDuration = 2}, Complete(kEverySample, "1.0", "-0.01"))
{
}

CInstPolyADSR2::CInstPolyADSR2(const Placement& placement)
    : Adsr(placement, {.samplesPerUpdate = 4, .shortestDuration = 5}, Complete(kEveryFourth, "1.0", "-0.01"))
{
}

CInstPolyADSR2Trig::CInstPolyADSR2Trig(const Placement& placement)
    : Adsr(placement, {.samplesPerUpdate = 1, .shortestDuration = 5}, Complete(kGated, "5.0", "-0.001"))
{
}

int CInstPolyADSR2Trig::GetInputOffset(int in)
{
    return in == kGate && !In(kGate).IsLinked() ? kGateOffset : Adsr::GetInputOffset(in);
}
