#include "components/dsp/frames/frames.h"

#include <cmath>
#include <numbers>

namespace {

// The first word of a frame is the address of lane 0's samples, and each next lane's lie 1,024 bytes on.

constexpr const char* kPolyToFrame = R"(
    mov eax,ecx; and eax,255; shl eax,2;
    add eax,out0[0]; fld in0[0]; fstp [eax];
    add eax,1024;    fld in0[1]; fstp [eax];
    add eax,1024;    fld in0[2]; fstp [eax];
    add eax,1024;    fld in0[3]; fstp [eax];
)";

constexpr const char* kFrameToPoly = R"(
    mov eax,in0[0]; cmp eax,0; jz skip2;        // no link
        mov eax,ecx; and eax,255; shl eax,2;
        add eax,in0[0]; fld [eax]; fstp out0[0];
        add eax,1024;   fld [eax]; fstp out0[1];
        add eax,1024;   fld [eax]; fstp out0[2];
        add eax,1024;   fld [eax]; fstp out0[3];
    skip2:
)";

} // namespace

CInstPolyToFrame::CInstPolyToFrame(const Placement& placement) : TypedInputs(placement)
{
    Recompile(kPolyToFrame);
}

CInstFrameToPoly::CInstFrameToPoly(const Placement& placement) : FrameReader(placement)
{
    Recompile(kFrameToPoly);
}

void CInstFrameSine::ProcessFrame() noexcept
{
    for (int lane = 0; lane < kLaneCount; ++lane)
        if (IsLaneHeard(lane))
            Oscillate(lane);
}

void CInstFrameSine::Oscillate(int lane) noexcept
{
    const auto frequencies = InputFrame(kFrequency, lane), phases = InputFrame(kPhase, lane);
    const auto samples = OutputFrame(0, lane);
    float& cycles = State(lane);
    for (int n = 0; n < kFrameSamples; ++n) {
        samples[n] = std::sin(2 * std::numbers::pi * (double{cycles} + phases[n]));
        cycles += frequencies[n];
    }
}
