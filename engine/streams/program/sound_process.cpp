#include "engine/streams/program/sound_process.h"

#include "engine/streams/stream_component.h"

#include <algorithm>

namespace {

constexpr float kEnvelopeAttack = 1;
constexpr float kEnvelopeRelease = 4;
/// An envelope beyond this has ended already, and a release must not bring it back.
constexpr float kPastRelease = 4.2f;

} // namespace

bool CSoundProcess::IsEmpty() const
{
    return std::ranges::all_of(m_lanes, &Lane::free);
}

void CSoundProcess::OpenGate(int lane, const VoiceEvent& voice)
{
    Lane& state = m_lanes[lane];
    state.voice.note = voice.note;
    state.voice.velocity = voice.velocity;
    state.voice.value = voice.value;
    state.gate = true;
    state.free = state.finished = false;
    m_block.Set(kLaneMaskOffset, lane, kAllOnes);
    m_block.Set(kGateOffset, lane, kAllOnes);
}

void CSoundProcess::StartLane(int lane, const VoiceEvent& voice)
{
    m_lanes[lane].voice = voice;
    OpenGate(lane, voice);
    m_block.Set(kTriggerCounterOffset, lane, 1.0f);
}

void CSoundProcess::TakeLane(CSoundProcess& from, int lane)
{
    m_block.CopyLane(from.m_block, lane);
    std::swap(m_lanes[lane], from.m_lanes[lane]);
}

void CSoundProcess::AttackLane(int lane, const VoiceEvent& voice)
{
    OpenGate(lane, voice);
    m_block.Set(kTriggerCounterOffset, lane, m_block.Get<float>(kTriggerCounterOffset, lane) + 1);
    for (const CReleaseAddress& envelope : m_lanes[lane].envelopes) {
        m_block.Set(envelope.stageOffset, lane, kEnvelopeAttack);
        m_block.Set(envelope.fastReleaseOffset, lane, 0); // the fade was meant for the note before
    }
}

void CSoundProcess::UpdateLane(int lane, const VoiceEvent& voice)
{
    if (IsGateOn(lane) && !IsFinished(lane))
        OpenGate(lane, voice);
    else
        AttackLane(lane, voice);
}

void CSoundProcess::FadeLane(int lane)
{
    for (const CReleaseAddress& envelope : m_lanes[lane].envelopes)
        m_block.Set(envelope.fastReleaseOffset, lane, kAllOnes);
}

void CSoundProcess::ClearLane(int lane)
{
    Lane& state = m_lanes[lane];
    state.gate = false;
    state.voice.note = state.voice.value = 0;
    m_block.Set(kGateOffset, lane, 0);
    ForceReleaseStage(lane);
}

void CSoundProcess::ForceReleaseStage(int lane)
{
    if (IsGateOn(lane))
        return;
    for (const CReleaseAddress& envelope : m_lanes[lane].envelopes)
        if (m_block.Get<float>(envelope.stageOffset, lane) < kPastRelease)
            m_block.Set(envelope.stageOffset, lane, kEnvelopeRelease);
}

void CSoundProcess::FreeLane(int lane)
{
    m_lanes[lane] = {};
}

void CSoundProcess::AddReleaseAddress(int lane, const CReleaseAddress& address)
{
    std::vector<CReleaseAddress>& envelopes = m_lanes[lane].envelopes;
    std::erase_if(envelopes, [&](const CReleaseAddress& other) { return other.stageOffset == address.stageOffset; });
    envelopes.push_back(address);
}

void CSoundProcess::AddUser(CInstDynBase2& user)
{
    if (std::ranges::count(m_users, &user, &WeakRef<CInstDynBase2>::Get) == 0)
        m_users.emplace_back(&user);
}

int CSoundProcess::CountHoldingEnvelopes(int lane) const
{
    return std::ranges::count_if(m_lanes[lane].envelopes, &CReleaseAddress::holdsLane);
}
