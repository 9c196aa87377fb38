#include "components/gui/controls/adsr_control.h"

#include "components/dsp/envelopes/adsr.h"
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

} // namespace

CInstGuiADSR2::CInstGuiADSR2(const Placement& placement) : WithEnvelope(placement, SizeF{12, 7}, FloatArray(4, 0.5f))
{
    Recompile(AdsrControlText());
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
