#include "components/gui/controls/adsr_control.h"

#include "components/dsp/code_text.h"
#include "model/messages/draw_request.h"
#include "platform/text/numbers.h"

#include <cmath>

namespace {

/// The longest that a stage is drawn, as a fraction of the width. The sustain always is.
constexpr float kStageWidth = 0.25f;

constexpr int kSamplesPerUpdate = 4;

/// A stage's length from its setting, in updates: from one sample to 400,001.
float UpdatesFor(float time)
{
    const int samples = TruncateToInt((std::pow(100'000.0, time) - 1) / 99'999 * 400'000 + 1);
    return (samples + kSamplesPerUpdate - 1) / kSamplesPerUpdate;
}

constexpr const char* kCode =
    "float attack=0.0005; float decay=-0.0005; float sustain=0.5; float release=-0.0001; float relSamples=-500;\n"
    "float value=0.0; float valueOff=0.0; float stage=1.0; float stageAttack=0.5; float stageDecay=1.5;\n"
    "float stageSustain=2.5; float stageRelease=3.5; float stageFree=4.5;\n"
    "float one=1.0; float zero=0.0; float half=0.5; float bcalculated=0.0;\n"
    "movaps xmm0,value; {every fourth sample}"
    // The attack rises. Its mask stays in xmm4.
    "movaps xmm1,stage; movaps xmm2,xmm1; movaps xmm3,xmm1; cmpps xmm2,stageAttack,5; cmpps xmm3,stageDecay,2;\n"
    "andps xmm3,xmm2; movaps xmm4,xmm3; andps xmm3,attack; addps xmm0,xmm3;\n"
    // The decay falls: xmm5.
    "movaps xmm2,xmm1; movaps xmm3,xmm1; cmpps xmm2,stageDecay,5; cmpps xmm3,stageSustain,2;\n"
    "andps xmm3,xmm2; movaps xmm5,xmm3; andps xmm3,decay; addps xmm0,xmm3;\n"
    // The sustain replaces the value.
    "movaps xmm2,xmm1; movaps xmm3,xmm1; cmpps xmm2,stageSustain,5; cmpps xmm3,stageRelease,2; andps xmm3,xmm2;\n"
    "movaps xmm7,xmm3; andnps xmm7,xmm0; movaps xmm0,xmm7; andps xmm3,sustain; addps xmm0,xmm3;\n"
    // The release falls: xmm6.
    "movaps xmm2,xmm1; movaps xmm3,xmm1; cmpps xmm2,stageRelease,5; cmpps xmm3,stageFree,2;\n"
    "andps xmm3,xmm2; movaps xmm6,xmm3; andps xmm2,release; addps xmm0,xmm2;\n"
    // A stage that has reached its goal gives way to the next.
    "movaps xmm2,xmm0; cmpps xmm2,one,5; andps xmm2,xmm4; andps xmm2,one;\n"
    "movaps xmm3,xmm0; cmpps xmm3,sustain,2; andps xmm3,xmm5; andps xmm3,one;\n"
    "movaps xmm4,xmm0; cmpps xmm4,zero,2; andps xmm4,xmm6; andps xmm4,one;\n"
    "movaps xmm1,stage; addps xmm1,xmm2; addps xmm1,xmm3; addps xmm1,xmm4; movaps stage,xmm1;\n"
    // A release that begins takes its slope from the value that it finds, once.
    "movaps xmm2,xmm1; movaps xmm3,bcalculated; cmpps xmm3,half,2; andps xmm3,xmm6;\n"
    "movaps xmm4,value; movaps xmm5,relSamples; rcpps xmm5,xmm5; mulps xmm5,xmm4; andps xmm5,xmm3;\n"
    "movaps xmm4,release; movaps xmm6,xmm3; andnps xmm6,xmm4; addps xmm6,xmm5; movaps release,xmm6;\n"
    "movaps xmm5,xmm3; andps xmm5,one; movaps xmm4,bcalculated; movaps xmm6,xmm3; andnps xmm6,xmm4;\n"
    "addps xmm6,xmm5; movaps bcalculated,xmm6;\n"
    // After it there is silence.
    "movaps xmm2,xmm1; cmpps xmm2,stageFree,2; andps xmm0,xmm2; movaps value,xmm0;\n"
    "end: movaps out0,xmm0;";

} // namespace

CInstGuiADSR2::CInstGuiADSR2(const Placement& placement) : WithEnvelope(placement, SizeF{12, 7}, FloatArray(4, 0.5f))
{
    Recompile(Fill(kCode, {{"every fourth sample", kEveryFourthSample}}));
}

// The picture

CInstGuiADSR2::Corners CInstGuiADSR2::GetCorners() const
{
    const float attack = Setting(kAttack) * kStageWidth, decay = attack + Setting(kDecay) * kStageWidth;
    return {attack, decay, decay + kStageWidth, decay + kStageWidth + Setting(kRelease) * kStageWidth};
}

std::vector<CDragShape> CInstGuiADSR2::GetHandles() const
{
    const Corners x = GetCorners();
    const SizeF bar{1, GetScreen().height};
    return {{{x.decay, 1 - Setting(kSustain)}, {1.5f, 1.5f}}, {{x.attack, 0.5f}, bar}, {{x.release, 0.5f}, bar}};
}

void CInstGuiADSR2::DragHandle(int handle, PointF to)
{
    const Corners x = GetCorners();
    switch (handle) {
    case kAttackPoint: return SetSetting(kAttack, to.x / kStageWidth);
    case kReleaseEnd: return SetSetting(kRelease, (to.x - x.sustain) / kStageWidth);
    case kDecayPoint: SetSetting(kDecay, (to.x - x.attack) / kStageWidth); SetSetting(kSustain, 1 - to.y);
    }
}

std::vector<PointF> CInstGuiADSR2::GetValueLine() const
{
    const Corners x = GetCorners();
    return {{0, 0}, {x.attack, 1}, {x.decay, Setting(kSustain)}, {x.sustain, Setting(kSustain)}, {x.release, 0}};
}

void CInstGuiADSR2::L2R_Draw(int, const DrawRequest& request, int)
{
    DrawScreen(request.graphics, request.zoom, -request.origin);
}

int CInstGuiADSR2::R2L_GetInt(int, int)
{
    return TruncateToInt((std::pow(10'000.0, Setting(kAttack)) - 1) / 9'999 * 100'000 + 1);
}

// The voices

void CInstGuiADSR2::PolyEnvAttack(int, CSoundProcess& process, int lane)
{
    // Whole numbers of steps, and a hair more for their rounding, so that no stage overshoots by one.
    constexpr float kHair = 1.00001f;
    const float sustain = Setting(kSustain), release = UpdatesFor(Setting(kRelease));
    SetVariable(process, lane, "sustain", sustain);
    SetVariable(process, lane, "attack", kHair / UpdatesFor(Setting(kAttack)));
    SetVariable(process, lane, "decay", -kHair * (1 - sustain) / UpdatesFor(Setting(kDecay)));
    SetVariable(process, lane, "release", -sustain / release);
    SetVariable(process, lane, "relSamples", -release);
}

void CInstGuiADSR2::PolyEnvRelease(int, CSoundProcess& process, int lane)
{
    BindToVoice(process, lane, Hold::UntilEnded);
}

void CInstGuiADSR2::ResetLane(CSoundProcess& process, int lane)
{
    SetVariable(process, lane, "bcalculated", 0);
}
