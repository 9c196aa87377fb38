#include "engine/streams/poly/voice_bank.h"

#include "asm/tables/shared_tables.h"
#include "engine/streams/poly/voice_loop.h"
#include "engine/streams/stream_component.h"
#include "engine/streams/stream_engine.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace {

constexpr float kFullVelocity = 127;

bool IsNoise(const CVar& variable)
{
    const auto* array = dynamic_cast<const CVarFloatArray*>(&variable);
    return array && array->GetFill().mode == ArrayFill::Mode::Random;
}

double HertzOf(const VoiceEvent& voice)
{
    if (voice.hostPitch)
        return 220.0 * std::pow(2.0f, (*voice.hostPitch - 57) / 12);
    return PitchTable()[std::clamp(voice.note, 0, kPitchTableSize - 1)];
}

/// Four voices cost as much as one, so gaps are filled first.
std::optional<VoiceLane> FindFreeLane(std::span<const std::unique_ptr<CSoundProcess>> processes)
{
    for (const auto& process : processes)
        for (int lane = 0; lane < kLaneCount; ++lane)
            if (process->IsFree(lane))
                return VoiceLane{process.get(), lane};
    return std::nullopt;
}

} // namespace

VoiceBank::VoiceBank(StreamEngine& engine, std::vector<DataLayout::Slot> slots, VoiceOffsets offsets)
    : m_engine(engine), m_offsets(offsets), m_slots(std::move(slots)), m_initialData(m_slots)
{
    m_processes.reserve(ProcessTable::kCapacity); // so that it never grows while the audio thread waits
}

// ---- The compile ----------------------------------------------------------------------------------------------------

void VoiceBank::SetInitialValues(std::span<const CVar* const> variables)
{
    for (const CVar* variable : variables) {
        for (int lane = 0; lane < kLaneCount; ++lane)
            variable->InitialiseLane(m_initialData.Data(), lane);
        if (IsNoise(*variable))
            m_noiseTables.push_back(variable->Clone());
    }
}

void VoiceBank::SwapSection(CPolySection& section)
{
    std::swap(m_section, section);
    for (const auto [process, lane] : UsedLanes()) {
        const std::vector<CReleaseAddress> known = process->TakeReleaseAddresses(lane);
        BindEnvelopes({process, lane});
        if (process->IsReleasing(lane)) // and one that joins it late releases too
            process->ReleaseEnvelopes(lane, known);
    }
}

void VoiceBank::PrepareToFollow(const VoiceBank& before)
{
    m_heritage.emplace(before.m_slots, m_slots);
    try {
        for (const auto& old : before.m_processes)
            StartVoicesOf(*old, *m_processes.emplace_back(std::make_unique<CSoundProcess>(m_initialData)));
    } catch (const std::bad_alloc&) { // the other voices end
    }
}

void VoiceBank::StartVoicesOf(const CSoundProcess& old, CSoundProcess& process) const
{
    for (int lane = 0; lane < kLaneCount; ++lane) {
        if (old.IsFree(lane))
            continue;
        PrepareLane({&process, lane}, old.GetVoice(lane));
        if (!old.IsGateOn(lane))
            process.ReleaseEnvelopes(lane);
    }
    RunInitCode(process);
    for (CInstDynBase2* user : m_section.Users())
        process.AddUser(*user);
    for (const WeakRef<CInstDynBase2>& user : old.Users())
        if (user)
            process.AddUser(*user.Get());
}

void VoiceBank::Follow(VoiceBank& before)
{
    for (size_t i = 0; i < m_processes.size(); ++i)
        m_processes[i]->Follow(*before.m_processes[i], *m_heritage);
    RebuildProcessTable();
}

// ---- A voice starts -------------------------------------------------------------------------------------------------

bool VoiceBank::StartVoice(const VoiceEvent& voice)
{
    const std::optional<VoiceLane> gap = FindFreeLane(m_processes);
    if (!gap && m_processes.size() == ProcessTable::kCapacity)
        return false;
    std::unique_ptr<CSoundProcess> prepared = PrepareVoice(gap ? gap->lane : 0, voice);
    if (!prepared)
        return false;

    if (gap) {
        const std::scoped_lock lock(m_engine.GetSynth().EngineLock());
        gap->process->TakeLane(*prepared, gap->lane);
        StampStart(*gap->process);
    } else {
        AddProcess(std::move(prepared));
    }
    return true;
}

bool VoiceBank::StartLoneVoice(CInstDynBase2& user)
{
    constexpr int kNoAllocatorsTag = -1;
    auto prepared = m_processes.size() < ProcessTable::kCapacity ? PrepareVoice(0, {.tag = kNoAllocatorsTag}) : nullptr;
    if (!prepared)
        return false;
    prepared->ClearLane(0);
    prepared->AddUser(user);
    AddProcess(std::move(prepared));
    return true;
}

void VoiceBank::AddProcess(std::unique_ptr<CSoundProcess> process)
{
    for (CInstDynBase2* user : m_section.Users())
        process->AddUser(*user);

    const std::scoped_lock lock(m_engine.GetSynth().EngineLock());
    StampStart(*process);
    m_processes.push_back(std::move(process));
    RebuildProcessTable();
    for (CInstDynBase2* user : m_section.Users())
        user->AddSoundProcess();
}

std::unique_ptr<CSoundProcess> VoiceBank::PrepareVoice(int lane, const VoiceEvent& voice) const
{
    std::unique_ptr<CSoundProcess> process;
    try {
        process = std::make_unique<CSoundProcess>(m_initialData);
    } catch (const std::bad_alloc&) {
        return nullptr;
    }
    // Free lanes are computed too, and should have a frequency that makes sense.
    for (int anyLane = 0; anyLane < kLaneCount; ++anyLane)
        WriteVoice(process->Block(), anyLane, voice);
    PrepareLane({process.get(), lane}, voice);
    RunInitCode(*process);
    return process;
}

void VoiceBank::PrepareLane(VoiceLane lane, const VoiceEvent& voice) const
{
    lane.process->StartLane(lane.lane, voice);
    WriteVoice(lane.process->Block(), lane.lane, voice);
    for (const auto& table : m_noiseTables)
        table->InitialiseLane(lane.process->Block().Data(), lane.lane);
    TellFollowers(lane);
    BindEnvelopes(lane);
}

void VoiceBank::RunInitCode(CSoundProcess& process) const
{
    for (const auto& loop : m_section.Loops())
        m_engine.ReportEndless(loop->section.RunInitCode(process.Block(), 0));
}

void VoiceBank::WriteVoice(DataBlock& block, int lane, const VoiceEvent& voice) const
{
    const double halfRate = m_engine.GetSynth().GetSampleRate() * 0.5;
    block.Set(m_offsets.frequency, lane, static_cast<float>(HertzOf(voice) / halfRate));
    block.Set(m_offsets.pitch, lane, voice.hostPitch.value_or(voice.note));
    block.Set(m_offsets.pan, lane, voice.pan);
    block.Set(m_offsets.velocity, lane, voice.velocity / kFullVelocity);
    block.Set(m_offsets.voiceTag, lane, static_cast<float>(voice.layer));
}

void VoiceBank::TellFollowers(VoiceLane lane) const
{
    for (VoiceFollower* follower : m_section.Followers())
        follower->PolyEnvAttack(m_engine.GetSynth().NewTriggerId(), *lane.process, lane.lane);
}

void VoiceBank::BindEnvelopes(VoiceLane lane) const
{
    for (VoiceEnvelope* envelope : m_section.ActiveEnvelopes())
        envelope->PolyEnvRelease(m_engine.GetSynth().NewTriggerId(), *lane.process, lane.lane);
}

/// The lanes share one counter, so what runs on every nth sample runs on the first of the newest voice.
void VoiceBank::StampStart(CSoundProcess& process) const
{
    process.Block().SetAllLanes(kStartSampleOffset, m_engine.GetSampleCount());
}

void VoiceBank::RebuildProcessTable()
{
    m_table->count = 0;
    for (const auto& process : m_processes)
        m_table->dataBlocks[m_table->count++] = process->Block().Address();
    m_table->countUpToOne = std::min(m_table->count, 1);
}

// ---- It plays -------------------------------------------------------------------------------------------------------

void VoiceBank::AttackVoice(VoiceLane lane, const VoiceEvent& voice)
{
    const std::scoped_lock lock(m_engine.GetSynth().EngineLock());
    lane.process->AttackLane(lane.lane, voice);
    Retune(lane, voice);
}

void VoiceBank::UpdateVoice(VoiceLane lane, const VoiceEvent& voice)
{
    const std::scoped_lock lock(m_engine.GetSynth().EngineLock());
    if (voice.velocity == 0)
        return lane.process->FadeLane(lane.lane);
    lane.process->UpdateLane(lane.lane, voice);
    Retune(lane, voice);
}

void VoiceBank::Retune(VoiceLane lane, const VoiceEvent& voice) const
{
    WriteVoice(lane.process->Block(), lane.lane, voice);
    TellFollowers(lane);
    StampStart(*lane.process);
}

void VoiceBank::ReleaseVoice(VoiceLane lane)
{
    const std::scoped_lock lock(m_engine.GetSynth().EngineLock());
    for (VoiceEnvelope* envelope : m_section.ActiveEnvelopes())
        envelope->ResetLane(*lane.process, lane.lane);
    lane.process->ClearLane(lane.lane);
}

/// No lock: only this thread ever changes the list.
void VoiceBank::SetControl(int32_t offset, float value)
{
    m_initialData.SetControl(offset, value);
    for (const auto& process : m_processes)
        process->Block().SetControl(offset, value);
}

std::vector<VoiceLane> VoiceBank::UsedLanes() const
{
    std::vector<VoiceLane> lanes;
    for (const auto& process : m_processes)
        for (int lane = 0; lane < kLaneCount; ++lane)
            if (!process->IsFree(lane))
                lanes.push_back({process.get(), lane});
    return lanes;
}

// ---- It has ended ---------------------------------------------------------------------------------------------------

std::vector<VoiceEvent> VoiceBank::FreeLanes(Which which)
{
    const std::vector<VoiceLane> lanes = UsedLanes();
    std::vector<VoiceEvent> voices;
    std::vector<std::unique_ptr<CSoundProcess>> emptied; // outlives the lock

    const std::scoped_lock lock(m_engine.GetSynth().EngineLock());
    for (const auto [process, lane] : lanes) {
        if (which == Which::All || process->IsFinished(lane)) {
            voices.push_back(process->GetVoice(lane));
            process->FreeLane(lane);
        }
    }
    for (auto& process : m_processes)
        if (process->IsEmpty())
            m_engine.ReportRemoved(*emptied.emplace_back(std::move(process)));
    std::erase(m_processes, nullptr);
    RebuildProcessTable();
    return voices;
}
