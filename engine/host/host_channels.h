/// The components through which a host's sound comes in and goes out.
#pragma once

#include "engine/streams/sound_output.h"
#include "engine/streams/stream_component.h"
#include "model/roster.h"
#include "model/synth_service.h"

/// Each of its outputs plays a ring, which the host fills just ahead of the code.
class HostInput : public CInstDynBase2 {
public:
    /// With the engine lock held: the next frames, from `first` on in as many channels as it has outputs.
    void Fill(std::span<const float* const> channels, int first, int frames) noexcept;

    void Register() override;
    void Unregister() override;

protected:
    HostInput(const Placement& placement, int ringSize);

    /// With the ring position in EAX, in bytes.
    std::string ReadRingsText() const;

    const int m_ringSize;
    LowArray<float> m_rings;
    Low<uint32_t> m_readIndex;
};

/// VST input: one channel of a plug-in's, counted in the order of joining.
class CInstVstIn final : public HostInput {
public:
    explicit CInstVstIn(const Placement& placement);
};

/// Audio Input: the studio's two.
class CInstDPIn final : public HostInput {
public:
    explicit CInstDPIn(const Placement& placement);
};

/// They change under the engine lock.
struct HostInputs : SynthService {
    explicit HostInputs(CSynth&) {}
    Roster<HostInput> ofPlugin, ofStudio;
};

/// Its inputs are channels of the host's.
class HostOutput : public CInst {
public:
    explicit HostOutput(const Placement& placement);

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
