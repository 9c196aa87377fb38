#include "engine/streams/program/sound_process.h"

#include "engine/streams/program/heritage.h"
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

void CSoundProcess::StartLane(int lane, const VoiceEvent& voice)
{
    m_lanes[lane].voice = voice;
    AttackLane(lane, voice);
}

void CSoundProcess::TakeLane(CSoundProcess& from, int lane)
{
    m_block.CopyLane(from.m_block, lane);
    std::swap(m_lanes[lane], from.m_lanes[lane]);
}

void CSoundProcess::AttackLane(int lane, const VoiceEvent& voice)
{
    Lane& state = m_lanes[lane];
    state.SetNote(voice);
    state.gate = true;
    state.free = state.fading = state.finished = false;
    m_block.Set(kLaneMaskOffset, lane, kAllOnes);
    m_block.Set(kGateOffset, lane, kAllOnes);
    m_block.Set(kTriggerCounterOffset, lane, m_block.Get<float>(kTriggerCounterOffset, lane) + 1);
    for (const CReleaseAddress& envelope : state.envelopes) {
        m_block.Set(envelope.stageOffset, lane, kEnvelopeAttack);
        m_block.Set(envelope.fastReleaseOffset, lane, 0); // the fade was meant for the note before
    }
}

void CSoundProcess::UpdateLane(int lane, const VoiceEvent& voice)
{
    Lane& state = m_lanes[lane];
    if (!state.gate || state.fading || state.finished)
        return AttackLane(lane, voice);
    state.SetNote(voice);
}

void CSoundProcess::FadeLane(int lane)
{
    m_lanes[lane].fading = true;
    for (const CReleaseAddress& envelope : m_lanes[lane].envelopes)
        m_block.Set(envelope.fastReleaseOffset, lane, kAllOnes);
}

void CSoundProcess::ClearLane(int lane)
{
    Lane& state = m_lanes[lane];
    state.gate = false;
    state.voice.note = state.voice.layer = 0;
    if (state.heard)
        ReleaseEnvelopes(lane);
}

void CSoundProcess::ReleaseEnvelopes(int lane, std::span<const CReleaseAddress> known) noexcept
{
    m_block.Set(kGateOffset, lane, 0);
    for (const CReleaseAddress& envelope : m_lanes[lane].envelopes)
        if (std::ranges::count(known, envelope.stageOffset, &CReleaseAddress::stageOffset) == 0 &&
            m_block.Get<float>(envelope.stageOffset, lane) < kPastRelease)
            m_block.Set(envelope.stageOffset, lane, kEnvelopeRelease);
}

void CSoundProcess::Follow(CSoundProcess& before, const Heritage& heritage)
{
    heritage.HandOver(before.m_block, m_block);
    for (int lane = 0; lane < kLaneCount; ++lane) {
        std::swap(m_lanes[lane], before.m_lanes[lane]);
        std::swap(m_lanes[lane].envelopes, before.m_lanes[lane].envelopes);
        before.m_lanes[lane].free = true;
    }
    before.m_users.clear();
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
