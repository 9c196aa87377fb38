#pragma once

#include "asm/backend/translation.h"
#include "asm/running/entry_stub.h"
#include "engine/streams/poly/voice_loop.h"

#include <list>

class StreamProgram;
class VoiceBank;

/// The code of a program as the back end has translated it (asm/backend/translation.h), or as much of it as it could.
///
/// The voices run ahead of the mono section by a chunk of samples, and leave their sums in a buffer. The mono section
/// reads them there, in place of Poly to Mono's loop. It may be translated too or stay plain; so may each bank.
class FastCode {
public:
    /// Right after the program's code was written. Null when none of it can be translated.
    static std::unique_ptr<FastCode> TryToMake(const StreamProgram& program);

    // The audio thread's, with the engine lock held.
    /// Whether the data blocks are still such as the translation has counted on.
    bool CanRun() const noexcept;
    /// How many samples there are before one that the back end leaves to the plain code.
    int32_t CountUntilPlain(int32_t counter) const noexcept;
    /// The taps are those of the first channels that are linked.
    /// Answers a loop of the mono section that never ended.
    LoopNumber Run(int32_t counter, int frames, std::span<const SampleTap> taps) noexcept;

    // Falling back is silent, so tests ask.
    int CountTranslatedBanks() const { return m_voices.size(); }
    bool IsMonoTranslated() const { return m_mono != nullptr; }

private:
    /// In samples. The outputs of a few dozen processes should stay in the cache.
    static constexpr int kChunk = 256;

    struct alignas(LowBlock::kCacheLine) Chunk : std::array<float, kChunk * kLaneCount> {};

    /// Stands in place of a loop whose voices have run ahead.
    struct Reader {
        const VoiceLoop* loop;
        VoiceLoop::Sums sums;
    };

    struct Voices {
        const VoiceBank* bank;
        std::unique_ptr<backend::Translation> code;
        std::unique_ptr<backend::Translation> codeForOthers; ///< if the first process has work that they haven't
        LowArray<Chunk> sums;                                ///< one for each Poly to Mono
        std::unique_ptr<Chunk[]> outputs;                    ///< as many for each process that there can be
        std::vector<Reader> readers{};                       ///< for each Poly to Mono
        std::vector<size_t> mostHeard{};                     ///< of the processes, for each Poly to Mono
        /// For those that write to memory which they share: plain code, in which they take turns for every sample.
        std::optional<ExecutableMemory> codeInTurns;

        Chunk* OutputsOf(size_t process) const { return &outputs[process * sums.size()]; }
        void RunProcesses(int32_t counter, int frames) noexcept;
        void AddUp(int frames) noexcept;
    };

    /// A bank that may run ahead.
    struct Candidate {
        const VoiceBank& bank;
        std::vector<const VoiceLoop*> loops;
        std::unique_ptr<backend::Translation> code{}; ///< null if it can't
        std::vector<backend::Extent> written{};       ///< outside its own blocks
    };

    /// Throws LowMemoryFull.
    explicit FastCode(const StreamProgram& program);
    void TranslateBanks(const StreamProgram& program);
    void AddVoices(Candidate& candidate, const DataLayout& layout);
    bool DropVoicesThatMeetMono(const StreamProgram& program);
    static Bytes LoopsOf(std::span<const Reader> readers);
    Bytes WithReaders(ByteSpan mono) const;
    LoopNumber RunMono(int frames, std::span<const SampleTap> taps, int firstFrame) noexcept;

    std::list<Voices> m_voices;                   // which can't be assigned, as a vector would to drop one
    std::span<const Recorder* const> m_recorders; ///< voices that read waves run ahead while these record alone
    Low<int32_t> m_firstSample;                   ///< of the chunk

    LowPtr<uint8_t> m_monoBlock;
    std::unique_ptr<backend::Translation> m_mono;
    std::vector<float> m_channels;               ///< a chunk for each of its outputs
    std::optional<ExecutableMemory> m_plainMono; ///< where there is no translation
};
