/*
 * Runs the voices of one block, each in a lane that has a record here and its values in the block.
 * The user-interface thread starts, attacks, fades and clears lanes, while the audio thread looks
 * in UpdateLanes for those whose sound is over. A lane found finished is switched off but keeps
 * its record until it is freed or its gate opens again.
 */
#include "engine/sound_process.h"

#include <algorithm>

namespace {

// A stage is computed, so it is compared with limits that lie between two of them.
constexpr float kPastRelease = 4.2f;
constexpr float kEnded = 4.5f;

} // namespace

// ---- The audio thread -----------------------------------------------------------------------------------------------

bool CSoundProcess::UpdateLanes() noexcept
{
    // Answers only for lanes that finish in this call, since those already marked are skipped.
    bool anyFinished = false;
    for (int lane = 0; lane < kLaneCount; ++lane) {
        if (m_lanes[lane].free || m_lanes[lane].finished || !HasEnded(lane))
            continue;
        m_block.Set(kLaneMaskOffset, lane, 0);
        m_block.Set(kTriggerCounterOffset, lane, 0.0f);
        m_lanes[lane].finished = anyFinished = true;
    }
    return anyFinished;
}

bool CSoundProcess::HasEnded(int lane) const noexcept
{
    // With envelopes that hold the lane, it ends once all are past 4.5, even with the gate on
    // unless one of them holds while it is. Without such envelopes, it ends as soon as the gate is
    // off.
    const bool gate = m_lanes[lane].gate;
    bool isHeld = false;
    for (const CReleaseAddress& envelope : m_lanes[lane].envelopes) {
        if (!envelope.holdsLane)
            continue;
        if (m_block.Get<float>(envelope.stageOffset, lane) < kEnded || (envelope.holdsWhileGate && gate))
            return false;
        isHeld = true;
    }
    return isHeld || !gate;
}

// ---- The user-interface thread --------------------------------------------------------------------------------------

bool CSoundProcess::IsEmpty() const
{
    return std::ranges::all_of(m_lanes, &Lane::free);
}

void CSoundProcess::OpenGate(int lane, const VoiceEvent& voice)
{
    // Takes over only note, velocity and value, so the other fields stay those of the voice that
    // started the lane.
    Lane& state = m_lanes[lane];
    state.voice.note = voice.note;
    state.voice.velocity = voice.velocity;
    state.voice.value = voice.value;
    state.gate = true;
    state.free = state.finished = false;
    // Needed again for a lane that UpdateLanes has switched off.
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
    // Values are copied one way, but the records are swapped, so the other process gets this
    // lane's former one. The envelopes are offsets, so both blocks must be laid out alike.
    m_block.CopyLane(from.m_block, lane);
    std::swap(m_lanes[lane], from.m_lanes[lane]);
}

void CSoundProcess::AttackLane(int lane, const VoiceEvent& voice)
{
    OpenGate(lane, voice);
    // Each attack raises the count, from 1 after StartLane to 2 and 3; on a finished lane it
    // begins again at 1.
    m_block.Set(kTriggerCounterOffset, lane, m_block.Get<float>(kTriggerCounterOffset, lane) + 1);
    for (const CReleaseAddress& envelope : m_lanes[lane].envelopes) {
        m_block.Set(envelope.stageOffset, lane, kEnvelopeAttack);
        m_block.Set(envelope.fastReleaseOffset, lane, 0); // the fade was meant for the note before
    }
}

void CSoundProcess::UpdateLane(int lane, const VoiceEvent& voice)
{
    // A voice that still sounds with its gate on only changes its values; otherwise the envelopes
    // have to start anew.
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
    // Must come before ForceReleaseStage, which does nothing while the gate is on.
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
    // Drops the envelopes too, so their addresses must be added again for the next voice. The
    // values in the block stay.
    m_lanes[lane] = {};
}

void CSoundProcess::AddReleaseAddress(int lane, const CReleaseAddress& address)
{
    std::vector<CReleaseAddress>& envelopes = m_lanes[lane].envelopes;
    // The stage's offset identifies an envelope, so adding it again replaces the entry and
    // CountHoldingEnvelopes doesn't count it twice.
    std::erase_if(envelopes, [&](const CReleaseAddress& other) { return other.stageOffset == address.stageOffset; });
    envelopes.push_back(address);
}

int CSoundProcess::CountHoldingEnvelopes(int lane) const
{
    return std::ranges::count_if(m_lanes[lane].envelopes, &CReleaseAddress::holdsLane);
}
