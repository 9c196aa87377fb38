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
    if (GetBank())
        GetBank()->StartVoice(voice);
}

void CInstVoicesToPoly::PlayAgain(const VoiceEvent& voice, void (VoiceBank::*play)(VoiceLane, const VoiceEvent&))
{
    const std::vector<VoiceLane> lanes = FindLanes(voice.tag);
    for (const VoiceLane lane : lanes)
        (GetBank()->*play)(lane, voice);
    if (lanes.empty() && voice.velocity != 0 && GetBank()) // it has ended in this layer, and lives on in another
        GetBank()->StartVoice(voice);
}

void CInstVoicesToPoly::L2R_VoiceAttack(int, const VoiceEvent& voice, int)
{
    PlayAgain(voice, &VoiceBank::AttackVoice);
}

void CInstVoicesToPoly::L2R_VoiceUpdate(int, const VoiceEvent& voice, int)
{
    PlayAgain(voice, &VoiceBank::UpdateVoice);
}

void CInstVoicesToPoly::L2R_VoiceRelease(int, const VoiceEvent& voice, int)
{
    const std::vector<VoiceLane> lanes = FindLanes(voice.tag);
    for (const VoiceLane lane : lanes)
        GetBank()->ReleaseVoice(lane);
    if (lanes.empty()) // it may have got a lane nowhere, and then nothing else will report its end
        StreamsOf(GetSynth()).ReportEnded({voice});
}
