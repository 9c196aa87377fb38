#pragma once

#include "asm/running/entry_stub.h"
#include "engine/streams/poly/voice_bank.h"
#include "engine/streams/program/sound_process.h"
#include "engine/streams/program/stream_code.h"

#include <atomic>

class CInstPolySource;
class CInstPolyToMono;
class FastCode;

/// The part of a program that follows the routing. A relink makes a new one for the same data blocks.
struct ProgramCode {
    std::unique_ptr<StreamCode> mono;
    std::vector<int32_t> channelOffsets; ///< what feeds each input of the sinks
    std::vector<CPolySection> sections;  ///< one for each bank, until the banks take them
};

/// A source of voices, the Poly to Monos that play them, and what a voice needs for it.
struct PolyPlan {
    CInstPolySource* source;
    std::vector<CInstPolyToMono*> consumers;
    std::vector<DataLayout::Slot> slots;
    std::vector<CInst*> starters;

    bool operator==(const PolyPlan&) const = default;
};

/// A compiled schematic: the code and the data that the audio thread works on.
///
/// The StreamCompiler builds one while the last still plays, and the engine swaps them. One layout serves the mono
/// block and the voices' blocks, so a slot has the same offset wherever it is read: the poly sections come first, and
/// a voice's block simply ends behind them.
class StreamProgram final : public ControlSink {
public:
    static constexpr int kMaxChannels = 32;

    explicit StreamProgram(DataLayout layout);
    ~StreamProgram();

    // The audio thread's, with the engine lock held.
    std::span<BufferTask* const> BufferTasks() const { return m_layout.BufferTasks(); }
    /// Answers a loop that never ended. What the channels hold is of no use then.
    LoopNumber Run(std::span<float* const> channels, int frames) noexcept;
    /// Whether the code that it has now has ever stayed in a loop.
    bool IsStuck() const { return m_code.mono->IsStuck(); }
    void OnSamplesRun() noexcept;
    void BringPhasesBack() noexcept;
    void ClearNaNs(int frames, bool isHeard) noexcept;
    /// Answers whether a voice has finished.
    bool UpdateLanes() noexcept;

    int32_t GetSampleCount() const { return m_sampleCount.load(std::memory_order_relaxed); }
    void SetSampleCount(int32_t count) { m_sampleCount = count; }
    CSoundProcess& GetSoundProcess() { return m_process; }
    const ProgramCode& GetCode() const { return m_code; }

    /// With the engine lock held, if the program plays. Gives back the old code.
    void SwapCode(ProgramCode& code);
    /// The same for the translation of that code, which may be null.
    void SwapFastCode(std::unique_ptr<FastCode>& code);
    const FastCode* GetFastCode() const { return m_fastCode.get(); }
    /// Answers a loop that never ended.
    LoopNumber RunInitCode();
    /// Has every control write its value here, now and whenever it changes.
    void ReadControls() { m_layout.FeedControlsTo(*this); }

    /// For one that will play in place of another: what the two have in common goes on. Null to start anew.
    void PrepareToFollow(const StreamProgram* before);
    /// With the engine lock held. False for another program than the one that it was prepared for.
    bool Follow(StreamProgram* before);
    // With the engine lock held, after a sample that was NaN or infinite:
    void EndVoicesWithNaNs();
    void ClearMasksInFilters();
    /// The first component that gave one, and null from then on.
    const CInst* TakeSourceOfNaNs() { return std::exchange(m_sourceOfNaNs, nullptr); }

    /// Answers the voices that have ended.
    std::vector<VoiceEvent> FreeLanes(VoiceBank::Which which);

    std::vector<VoiceBank*> Banks() const;
    /// The bank that a Poly to Mono plays; null for none.
    VoiceBank* FindBank(const CInst& consumer) const;

    void SetFloatAtOffset(int offset, float value) override;
    /// All that the code may name.
    std::span<const CInst* const> Components() const { return m_layout.Components(); }
    /// Whether one of them is no longer part of the schematic.
    bool HasLostAComponent() const;

private:
    friend class FastCode;
    friend class StreamCompiler;

    struct PolyPart {
        PolyPlan plan;
        std::unique_ptr<VoiceBank> bank;
    };

    LoopNumber RunStretches(int32_t counter, int frames, std::span<SampleTap> taps) noexcept;
    VoiceBank* FindBankOf(const CInstPolySource& source) const;
    void Blame(const CInst* component) noexcept;

    DataLayout m_layout;
    std::vector<DataLayout::Slot> m_monoSlots; ///< those that the mono section runs on
    CSoundProcess m_process;
    std::vector<PolyPart> m_polyParts;
    ProgramCode m_code;
    std::unique_ptr<FastCode> m_fastCode;
    std::atomic<int32_t> m_sampleCount = 0;

    const CInst* m_sourceOfNaNs = nullptr;

    // For Follow.
    const StreamProgram* m_before = nullptr;
    std::optional<Heritage> m_heritage;
};
