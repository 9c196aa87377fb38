#pragma once

#include "engine/streams/poly/poly_source.h"

/// Plays the voices that an allocator hands out, each in a lane that it finds again by the voice's tag.
class CInstVoicesToPoly final : public CInstPolySource {
public:
    using CInstPolySource::CInstPolySource;

    void L2R_VoiceNew(int id, const VoiceEvent& voice, int in) override;
    void L2R_VoiceAttack(int id, const VoiceEvent& voice, int in) override;
    void L2R_VoiceUpdate(int id, const VoiceEvent& voice, int in) override;
    void L2R_VoiceRelease(int id, const VoiceEvent& voice, int in) override;

private:
    std::vector<VoiceLane> FindLanes(int tag) const;
    void PlayAgain(const VoiceEvent& voice, void (VoiceBank::*play)(VoiceLane, const VoiceEvent&));
};
