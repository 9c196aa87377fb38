#include "engine/host/host_channels.h"

#include "catalogue/kinds.h"
#include "engine/streams/numbers.h"
#include "engine/streams/stream_engine.h"
#include "platform/text/text.h"

namespace {

Roster<HostInput>& PeersOf(const HostInput& input)
{
    HostInputs& inputs = input.GetSynth().Service<HostInputs>();
    return input.GetKind() == Kind::VstInput ? inputs.ofPlugin : inputs.ofStudio;
}

} // namespace

HostInput::HostInput(const Placement& placement, int ringSize)
    : CInstDynBase2(placement), m_ringSize(ringSize), m_rings(ringSize * OutputCount())
{
}

void HostInput::Register()
{
    const std::scoped_lock lock(GetSynth().EngineLock());
    PeersOf(*this).Add(*this);
}

void HostInput::Unregister()
{
    const std::scoped_lock lock(GetSynth().EngineLock());
    PeersOf(*this).Remove(*this);
}

void HostInput::Fill(std::span<const float* const> channels, int first, int frames) noexcept
{
    for (size_t channel = 0; channel < channels.size() && channel * m_ringSize < m_rings.size(); ++channel)
        for (int frame = 0; frame < frames; ++frame)
            m_rings[channel * m_ringSize + ((*m_readIndex + frame) & (m_ringSize - 1))] =
                NumberOrSilence(channels[channel][first + frame]);
}

std::string HostInput::ReadRingsText() const
{
    std::string text;
    for (int out = 0; out < OutputCount(); ++out)
        text += Format("push eax; add eax,%d; fld [eax]; fstp out%d[0]; pop eax;",
                       AddressOf(m_rings.Ptr() + out * m_ringSize), out);
    return text + Format("mov eax,%d; inc [eax];", AddressOf(m_readIndex));
}

CInstVstIn::CInstVstIn(const Placement& placement) : HostInput(placement, 8192)
{
    Recompile(Format("mov eax,%d; mov eax,[eax]; and eax,%d; shl eax,2;", AddressOf(m_readIndex), m_ringSize - 1) +
              ReadRingsText());
}

CInstDPIn::CInstDPIn(const Placement& placement) : HostInput(placement, 16'384)
{
    const int32_t index = AddressOf(m_readIndex);
    Recompile(Format("mov eax,%d; mov eax,[eax]; shl eax,2;", index) + ReadRingsText() +
              Format("push ebx; mov ebx,%d; mov eax,%d; mov eax,[eax]; cmp eax,ebx; jl end;" // wrap at the ring's end
                     "mov eax,%d; mov [eax],0;"
                     "end: pop ebx;",
                     m_ringSize, index, index));
}

HostOutput::HostOutput(const Placement& placement) : CInst(placement)
{
    QueueAfterLoad();
}

Roster<SoundOutput>& HostOutput::Peers() const
{
    StreamEngine& engine = StreamsOf(GetSynth());
    return GetKind() == Kind::HostAudioOutput ? engine.StudioOutputs() : engine.PluginOutputs();
}
