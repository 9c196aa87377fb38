#include "engine/voices/voices_to_poly.h"

#include "engine/streams/stream_engine.h"

std::vector<VoiceLane> CInstVoicesToPoly::FindLanes(int tag) const
{
    std::vector<VoiceLane> lanes = UsedLanes();
    std::erase_if(lanes, [tag](VoiceLane used) { return used.GetVoice().tag != tag; });
    return lanes;
}

void CInstVoicesToPoly::L2R_VoiceNew(int, const VoiceEvent& voice, int)
{
    if (!GetBank() || !GetBank()->StartVoice(voice))
        m_unplayed.push_back(voice);
}

void CInstVoicesToPoly::L2R_VoiceAttack(int, const VoiceEvent& voice, int)
{
    for (const VoiceLane lane : FindLanes(voice.tag))
        GetBank()->AttackVoice(lane, voice);
}

void CInstVoicesToPoly::L2R_VoiceUpdate(int, const VoiceEvent& voice, int)
{
    for (const VoiceLane lane : FindLanes(voice.tag))
        GetBank()->UpdateVoice(lane, voice);
}

void CInstVoicesToPoly::L2R_VoiceRelease(int, const VoiceEvent& voice, int)
{
    for (const VoiceLane lane : FindLanes(voice.tag))
        GetBank()->ReleaseVoice(lane);

    if (const auto unplayed = std::ranges::find(m_unplayed, voice.tag, &VoiceEvent::tag);
        unplayed != m_unplayed.end()) {
        StreamsOf(GetSynth()).ReportEnded({*unplayed});
        m_unplayed.erase(unplayed);
    }
}
