#pragma once

#include "engine/streams/poly/poly_section.h"
#include "engine/streams/program/heritage.h"
#include "engine/streams/program/sound_process.h"

class StreamEngine;

/// Where the code finds what a lane plays. -1 for a value that the poly source doesn't offer.
struct VoiceOffsets {
    int32_t frequency = -1;
    int32_t pitch = -1;
    int32_t velocity = -1;
    int32_t voiceTag = -1;
    int32_t pan = -1;
};

/// The processes of a bank as the loop of a Poly to Mono reads them, for every sample.
struct ProcessTable {
    static constexpr int kCapacity = 1000;

    int32_t count = 0;
    int32_t countUpToOne = 0; ///< for a loop that runs only the first
    std::array<LowPtr<uint8_t>, kCapacity> dataBlocks{};
};

struct VoiceLane {
    CSoundProcess* process;
    int lane;

    const VoiceEvent& GetVoice() const { return process->GetVoice(lane); }
};

/// The voices of one poly source, four to a sound process. A bank lasts from one compile to the next.
///
/// A voice is made ready in a process of its own that isn't heard yet, so the engine lock is held only for the moment
/// in which it joins the others. When it ends, the audio thread only mutes it; what it leaves is freed here, later.
class VoiceBank : public Watchable {
public:
    /// The slots are those of its sections, by rising offset.
    VoiceBank(StreamEngine& engine, std::vector<DataLayout::Slot> slots, VoiceOffsets offsets);

    LowPtr<const ProcessTable> Table() const { return m_table.Ptr(); }
    std::span<const std::unique_ptr<CSoundProcess>> Processes() const { return m_processes; }

    const CPolySection& GetSection() const { return m_section; }
    const DataBlock& GetInitialData() const { return m_initialData; }

    /// The audio thread's one call, after each buffer. Answers whether a voice has finished.
    bool UpdateLanes() noexcept;

    // For the compile.
    void SetInitialValues(std::span<const CVar* const> variables);
    /// With the engine lock held, if the bank plays: the voices go on with the new section. Gives back the old one.
    void SwapSection(CPolySection& section);

    /// For a bank that isn't heard yet: makes a process for each of the other's.
    void PrepareToFollow(const VoiceBank& before);
    /// With the engine lock held: the other's voices go on here.
    void Follow(VoiceBank& before);

    /// False when there is no room for it, in the table or in memory.
    bool StartVoice(const VoiceEvent& voice);
    /// A voice without a note, whose key is up already, in a process of its own that has this user.
    bool StartLoneVoice(CInstDynBase2& user);
    void AttackVoice(VoiceLane lane, const VoiceEvent& voice);
    /// Velocity 0 fades the voice.
    void UpdateVoice(VoiceLane lane, const VoiceEvent& voice);
    void ReleaseVoice(VoiceLane lane);
    void SetControl(int32_t offset, float value);

    /// The lanes that aren't free.
    std::vector<VoiceLane> UsedLanes() const;

    enum class Which { Finished, All };
    /// Frees lanes, and the processes that this leaves empty. Answers the voices that were in them.
    std::vector<VoiceEvent> FreeLanes(Which which);

private:
    /// Null when there is no memory for it.
    std::unique_ptr<CSoundProcess> PrepareVoice(int lane, const VoiceEvent& voice) const;
    void PrepareLane(VoiceLane lane, const VoiceEvent& voice) const;
    void StartVoicesOf(const CSoundProcess& old, CSoundProcess& process) const;
    void RunInitCode(CSoundProcess& process) const;
    void AddProcess(std::unique_ptr<CSoundProcess> process);
    void WriteVoice(DataBlock& block, int lane, const VoiceEvent& voice) const;
    void TellFollowers(VoiceLane lane) const;
    void BindEnvelopes(VoiceLane lane) const;
    void Retune(VoiceLane lane, const VoiceEvent& voice) const;
    void StampStart(CSoundProcess& process) const;
    void RebuildProcessTable();

    StreamEngine& m_engine;
    VoiceOffsets m_offsets;
    CPolySection m_section;
    std::vector<DataLayout::Slot> m_slots;
    DataBlock m_initialData;
    std::vector<std::unique_ptr<CVar>> m_noiseTables; ///< the only variables that start differently each time
    std::vector<std::unique_ptr<CSoundProcess>> m_processes;
    Low<ProcessTable> m_table;
    std::optional<Heritage> m_heritage; ///< for Follow
};
