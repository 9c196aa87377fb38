/*
 * Gives each voice of the host a record that pairs its handle with a tag, and passes the host's
 * calls on as voice events through output 0. Components join a roster kept per synth in Register
 * and leave it in Unregister, and the newest member answers for the host. StartVoice has to come
 * first for a handle, because Send drops an event that finds no record.
 */
#include "engine/host/host_voices.h"

#include "model/host.h"
#include "model/messages/voice_event.h"
#include "model/roster.h"
#include "model/synth.h"
#include "platform/text/text.h"

#include <functional>

namespace {

struct HostVoices : SynthService {
    explicit HostVoices(CSynth&) {}
    void OnResetVoices() override { live.ForEach(std::mem_fn(&CInstDPVoices::ReleaseAllVoices)); }
    void OnClosing() override { OnResetVoices(); }

    Roster<CInstDPVoices> live;
};

} // namespace

CInstDPVoices* CInstDPVoices::Of(CSynth& synth)
{
    const Roster<CInstDPVoices>& live = synth.Service<HostVoices>().live;
    return live.IsEmpty() ? nullptr : live.Members().back();
}

void CInstDPVoices::Register()
{
    GetSynth().Service<HostVoices>().live.Add(*this);
}

void CInstDPVoices::Unregister()
{
    // ReleaseVoice only sends and leaves m_records alone, so the loop may walk the list;
    // ReleaseAllVoices empties it afterwards.
    for (const Record& record : m_records) // while its links are still there
        ReleaseVoice({record.handle});
    ReleaseAllVoices();
    GetSynth().Service<HostVoices>().live.Remove(*this);
}

void CInstDPVoices::StartVoice(const Voice& voice)
{
    RemoveVoice(voice.handle);
    // The first voice gets tag -1, the next -2. A handle used again gets a new tag, so a late
    // InitVoiceRecord for the old one finds nothing and can't end the new voice.
    m_records.push_back({voice.handle, --m_lastTag});
    Send(&CInstOutput::VoiceNew, voice);
}

void CInstDPVoices::Send(void (CInstOutput::*push)(int, const VoiceEvent&), const Voice& voice)
{
    if (const auto record = std::ranges::find(m_records, voice.handle, &Record::handle); record != m_records.end())
        (Out(0).*push)(NewTriggerId(), {.tag = record->tag,
                                        .velocity = voice.velocity,
                                        .source = this,
                                        .hostPitch = voice.pitch,
                                        .pan = voice.pan});
}

CInstDPVoices::State CInstDPVoices::GetState(int handle) const
{
    const auto record = std::ranges::find(m_records, handle, &Record::handle);
    return record == m_records.end() ? State::Unknown : record->state;
}

void CInstDPVoices::InitVoiceRecord(int tag)
{
    if (const auto record = std::ranges::find(m_records, tag, &Record::tag); record != m_records.end())
        record->state = State::Ended;
}

void CInstDPVoices::ReleaseAllVoices()
{
    // The list is emptied before the host hears of it, so a call that comes back here from
    // EndVoice can't disturb the loop.
    for (const Record& record : std::exchange(m_records, {}))
        CurrentHost().EndVoice(record.handle);
}

std::string CInstDPVoices::R2L_GetString(int, CInstReference*, int)
{
    return Format("Voices = %zu  Stolen = 0\n", m_records.size()); // stealing is the host's business
}
