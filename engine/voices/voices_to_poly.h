#pragma once

#include "engine/streams/poly_source.h"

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

    /// Those that got no lane. They end when they are released: until then something else may be playing them.
    std::vector<VoiceEvent> m_unplayed;
};
