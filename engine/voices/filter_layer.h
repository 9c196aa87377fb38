#pragma once

#include "model/inst.h"

#include <array>

/// Stands on a Voices link, and tags each voice with the first layer of keys and velocities that it falls into.
class CInstVoiceFilterLayer final : public CInst {
public:
    using CInst::CInst;

    void Refresh() override;
    void L2R_Trigger(int id, int in) override;

    void L2R_VoiceNew(int id, const VoiceEvent& voice, int in) override;
    void L2R_VoiceAttack(int id, const VoiceEvent& voice, int in) override;
    void L2R_VoiceUpdate(int id, const VoiceEvent& voice, int in) override;
    void L2R_VoiceRelease(int id, const VoiceEvent& voice, int in) override;

private:
    enum Input { kVoices, kLowKeys, kHighKeys, kLowVelocities, kHighVelocities, kTags, kInputCount };

    VoiceEvent Tagged(VoiceEvent voice) const;

    std::array<IntArray, kInputCount> m_arrays;
};
