#include "components/gui/displays/poly_display.h"

#include "asm/engine_dialect.h"
#include "components/gui/displays/plot.h"
#include "engine/streams/poly/poly_section.h"
#include "engine/streams/program/sound_process.h"
#include "model/editing/user_edit.h"
#include "model/synth.h"
#include "platform/text/text.h"

CInstPolyDisplay::CInstPolyDisplay(const Placement& placement) : CInstDynBase(placement)
{
    constexpr int kLastCapturedFloat = 2047;
    const int32_t counter = AddressOf(m_counter);
    const std::string step = Format("mov eax,%d; inc [eax]; inc [eax]; inc [eax]; inc [eax];", counter);
    // clang-format off
    SetText(kStage1, Format(
        "movaps xmm0,in0; push ebp; mov ebp,%d;"
        "mov eax,%d; mov eax,[eax]; movaps dword ptr [ebp + eax*4 +0],xmm0;" // store
        "mov eax,%d; mov eax,[eax]; cmp eax,%d; jg %d; %s"                   // step, until the capture is full
        "pop ebp; movaps out0,xmm0;",
        AddressOf(m_capture), counter, counter, kLastCapturedFloat, MeasureAssembly(step), step.c_str()));
    // clang-format on
}

void CInstPolyDisplay::InitData(CPolySection& section)
{
    CInstDynBase::InitData(section);
    section.AddUser(*this);
}

void CInstPolyDisplay::InitSound(int id, CSoundProcess& process, int lane)
{
    CInstDynBase::InitSound(id, process, lane);
    process.AddUser(*this);
    AddSoundProcess();
}

void CInstPolyDisplay::AddSoundProcess()
{
    const std::scoped_lock lock(GetSynth().EngineLock());
    std::ranges::fill(m_capture, Frame{});
    *m_counter = 0;
}

void CInstPolyDisplay::RemoveSoundProcess()
{
    constexpr int kGraphOutput = 1;
    {
        const std::scoped_lock lock(GetSynth().EngineLock());
        m_graph = CopyCapture(kFrames);
        *m_counter = 0;
    }
    RedrawBody(*this);
    Out(kGraphOutput).SendTrigger(NewTriggerId());
}

FloatArray CInstPolyDisplay::CopyCapture(int count) const
{
    FloatArray samples(count);
    const std::scoped_lock lock(GetSynth().EngineLock());
    for (int i = 0; i < count; ++i)
        samples[i] = m_capture[i].lanes[0];
    return samples;
}

void CInstPolyDisplay::DrawBox(Graphics& graphics, float zoom, PointF at) const
{
    // At the usual zoom, a pixel for each sample and twenty for full scale.
    constexpr int kShownSamples = 100;
    constexpr RectF kPlot{2, 2, (kShownSamples - 1) / 8.0f, 5};

    CInst::DrawBox(graphics, zoom, at);
    DrawOldCurve(graphics, zoom, kPlot.Moved(at), CopyCapture(kShownSamples));
}
