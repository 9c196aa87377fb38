/// The components through which a host's sound comes in and goes out.
#pragma once

#include "engine/streams/input_rings.h"
#include "engine/streams/sound_output.h"
#include "engine/streams/stream_component.h"
#include "model/roster.h"
#include "model/synth_service.h"

/// As many of the host's channels as it has outputs.
class HostInput : public CInstDynBase2 {
public:
    explicit HostInput(const Placement& placement);

    InputRings& Rings() { return m_rings; }

    void Register() override;
    void Unregister() override;

private:
    InputRings m_rings;
};

/// VST input: one channel of a plug-in's, counted in the order of joining.
struct CInstVstIn final : HostInput {
    using HostInput::HostInput;
};

/// Audio Input: the studio's two.
struct CInstDPIn final : HostInput {
    using HostInput::HostInput;
};

/// They change under the engine lock.
struct HostInputs : SynthService {
    explicit HostInputs(CSynth&) {}
    Roster<HostInput> ofPlugin, ofStudio;
};

/// Its inputs are channels of the host's.
class HostOutput : public CInst {
public:
    using CInst::CInst;

    void Register() override { Peers().Add(m_sound); }
    void Unregister() override { Peers().Remove(m_sound); }
    void Refresh() override { m_sound.ReLinkAll(NewTriggerId()); }

    void L2R_ReLink(int id, int in) override { m_sound.ReLink(id); }
    void L2R_ReLinkAll(int id, int in) override { m_sound.ReLinkAll(id); }
    std::string R2L_GetString(int id, CInstReference* reference, int out) override { return m_sound.Dump(); }

private:
    Roster<SoundOutput>& Peers() const;

    SoundOutput m_sound{*this};
};

/// Mono Out: one channel of a plug-in's, counted in the order of joining.
struct CInstMonoExtOut final : HostOutput {
    using HostOutput::HostOutput;
};

/// Audio Output: the studio's two.
struct CInstDPOut final : HostOutput {
    using HostOutput::HostOutput;
};
