#include "components/dsp/frames/frame_base.h"

#include "platform/text/text.h"

#include <algorithm>

namespace {

constexpr std::array<float, kFrameSamples> kSilence{};

/// Copies the first word of a variable, which for a Frame is the address of its samples.
std::string HandOver(const std::string& variable, int32_t cell)
{
    return Format("mov eax,%s[0]; mov ebx,%d; mov [ebx],eax;", variable.c_str(), cell);
}

} // namespace

void FrameReader::AllocateExtra(DataLayout& layout)
{
    const auto isFrame = [&](int offset) {
        return std::ranges::any_of(layout.Slots(), [=](const DataLayout::Slot& slot) {
            return slot.offset == offset && slot.shape == DataLayout::Shape::Frame;
        });
    };
    for (int in = 0; in < InputCount(); ++in)
        if (In(in).GetType() == ConnectorType::Frame && !isFrame(GetInputOffset(in)))
            GetCode()->PatchVar(GetInputVariable(in), kUnlinkedOffset);
}

CInstFrameBase::CInstFrameBase(const Placement& placement) : FrameReader(placement)
{
    RecompileCall();
}

void CInstFrameBase::RecompileCall(const std::string& statements)
{
    m_inputFrames = LowArray<LowPtr<float>>(InputCount());
    m_outputFrames = LowArray<LowPtr<float>>(OutputCount());
    std::string text = Format("float state=0; int stateOffset=0;"
                              "push ecx; mov eax,ecx; and eax,%d; cmp eax,0; jnz skip;"
                              "mov eax,%d; mov [eax],ebp; push ebx;",
                              kFrameSamples - 1, AddressOf(m_dataBlock));
    text += HandOver("stateOffset", AddressOf(m_stateOffset));
    for (int in = 0; in < InputCount(); ++in)
        text += HandOver(GetInputVariable(in), AddressOf(m_inputFrames.Ptr() + in));
    for (int out = 0; out < OutputCount(); ++out)
        text += HandOver(GetOutputVariable(out), AddressOf(m_outputFrames.Ptr() + out));
    Recompile(text + statements + "pop ebx;" + m_callback.CallText() + "skip: pop ecx;");
}

void CInstFrameBase::AllocateExtra(DataLayout& layout)
{
    FrameReader::AllocateExtra(layout);
    TellCode("stateOffset", GetVariableOffset("state"), layout);
}

// ---- The audio thread -----------------------------------------------------------------------------------------------

void CInstFrameBase::CallProcessFrame(void* self) noexcept
{
    static_cast<CInstFrameBase*>(self)->ProcessFrame();
}

bool CInstFrameBase::IsLaneHeard(int lane) const
{
    return (*m_dataBlock + kLaneMaskOffset).As<int32_t>()[lane] != 0;
}

std::span<const float, kFrameSamples> CInstFrameBase::InputFrame(int in, int lane) const
{
    const float* samples = m_inputFrames[in] ? m_inputFrames[in].Get() + lane * kFrameSamples : kSilence.data();
    return std::span<const float, kFrameSamples>(samples, kFrameSamples);
}

std::span<float, kFrameSamples> CInstFrameBase::OutputFrame(int out, int lane) const
{
    return std::span<float, kFrameSamples>(m_outputFrames[out].Get() + lane * kFrameSamples, kFrameSamples);
}

float& CInstFrameBase::State(int lane) const
{
    return (*m_dataBlock + *m_stateOffset).As<float>()[lane];
}
