#include "components/dsp/filters/dezippers.h"

#include "catalogue/kinds.h"
#include "components/dsp/filters/glide.h"
#include "model/synth.h"
#include "platform/text/numbers.h"

namespace {

constexpr int kDurationInput = 1;
constexpr float kDefaultMilliseconds = 40;

} // namespace

CInstDezip2::CInstDezip2(const Placement& placement) : CInstCustomPrimitive(placement, ModuleResource::Dezipper) {}

void CInstDezip2::Register()
{
    CInstCustomPrimitive::Register();
    SetGlideLength();
}

void CInstDezip2::L2R_Trigger(int, int in)
{
    if (in == kDurationInput)
        SetGlideLength();
}

/// Whole blocks, so that the Glide doesn't overshoot.
void CInstDezip2::SetGlideLength()
{
    const float duration = In(kDurationInput).GetFloat(NewTriggerId());
    const float milliseconds = duration != 0 ? duration : kDefaultMilliseconds;
    const int blocks = TruncateToInt(milliseconds * GetSynth().GetSampleRate() / (1000 * CInstGlide::kBlock));
    if (CInst* length = FindInstByKind(Kind::Int))
        length->PropSetValues({std::to_string(int64_t{blocks} * CInstGlide::kBlock)});
}
