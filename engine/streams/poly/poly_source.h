#pragma once

#include "engine/streams/poly/voice_bank.h"
#include "model/inst.h"

/// Where a poly section begins: a component whose outputs carry what each lane plays. Every compile gives it a bank for
/// its voices, if a Poly to Mono that is heard belongs to its section.
class CInstPolySource : public CInst {
public:
    using CInst::CInst;

    /// Every Poly to Mono that stream links lead to from here, whichever way.
    InstList CollectConsumers(int id);
    /// Only what the given allocation has placed.
    VoiceOffsets GetVoiceOffsets(int allocationId) const;
    void SetBank(VoiceBank& bank) { m_bank = &bank; }
    std::vector<VoiceLane> UsedLanes() const;
    /// Lets go of the voices that an edit has cut off from their allocator.
    void ReleaseLostVoices();

    void Register() override;
    void Unregister() override;

    void R2L_AllocateOffsets(int id, DataLayout& layout, int out) override;
    int R2L_GetOffset(int out) override;
    void R2L_Compile(int id, int stage, CodeBuffer& code, int out) override;
    bool AlsoGives(ConnectorType type) const override { return type == ConnectorType::String; }
    /// Lists the sound processes.
    std::string R2L_GetString(int id, CInstReference* reference, int out) override;

protected:
    /// MIDI to Poly has the first four.
    enum Output { kFrequency, kPitch, kVelocity, kGate, kTriggerCounter, kVoiceTag, kPan };

    /// Null while the section isn't heard.
    VoiceBank* GetBank() const { return m_bank.Get(); }
    /// Those whose key is down.
    std::vector<VoiceLane> HeldLanes() const;
    void ReleaseHeldLanes();

private:
    std::string DescribeLane(const CSoundProcess& process, int lane) const;

    WeakRef<VoiceBank> m_bank;
    std::vector<int> m_outOffsets;
    OncePerId m_allocation, m_gateCopy;
};
