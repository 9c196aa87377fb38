#include "engine/host/host_channels.h"

#include "catalogue/kinds.h"
#include "engine/streams/stream_engine.h"

namespace {

Roster<HostInput>& PeersOf(const HostInput& input)
{
    HostInputs& inputs = input.GetSynth().Service<HostInputs>();
    return input.GetKind() == Kind::VstInput ? inputs.ofPlugin : inputs.ofStudio;
}

} // namespace

HostInput::HostInput(const Placement& placement)
    : CInstDynBase2(placement), m_rings(StreamsOf(GetSynth()), OutputCount())
{
    Recompile(m_rings.Text(OutputCount()));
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

Roster<SoundOutput>& HostOutput::Peers() const
{
    StreamEngine& engine = StreamsOf(GetSynth());
    return GetKind() == Kind::HostAudioOutput ? engine.StudioOutputs() : engine.PluginOutputs();
}
