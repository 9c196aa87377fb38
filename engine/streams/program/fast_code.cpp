#include "engine/streams/program/fast_code.h"

#include "asm/backend/survey.h"
#include "asm/engine_dialect.h"
#include "engine/streams/poly/poly_to_mono.h"
#include "engine/streams/program/stream_program.h"

namespace {

using backend::Extent;
using backend::Translation;
using Loops = std::vector<const VoiceLoop*>;

ByteSpan BytesOf(const DataBlock& block)
{
    return {block.Data(), static_cast<size_t>(block.Size())};
}

Extent ExtentOf(const VoiceLoop& loop)
{
    return {*loop.position, *loop.position + loop.size - 1};
}

/// Those that the routing doesn't pass by, in the order in which they run.
Loops RunningLoops(const VoiceBank& bank)
{
    Loops loops;
    for (const auto& loop : bank.GetSection().Loops())
        if (loop->position)
            loops.push_back(loop.get());
    std::ranges::sort(loops, {}, &VoiceLoop::position);
    return loops;
}

/// Whether a process has more to do when it is the first.
bool HasWorkForFirst(const VoiceLoop* loop)
{
    return loop->component->IsFirstChannelOnly() && !loop->section.IsIdle();
}

std::vector<Extent> OutsideWritesOf(const backend::Section& section)
{
    std::vector<Extent> writes;
    for (const backend::Section::Function& function : section.functions)
        std::ranges::copy(backend::OutsideWrites(backend::ReadStatements(function.code)), std::back_inserter(writes));
    return writes;
}

enum class Part { First, Others };

/// Left and right share their upstream code, which runs before the first of them; so all are translated as one.
backend::Section SectionOf(const VoiceBank& bank, const Loops& loops, Part processes, const DataLayout& layout,
                           int32_t stride)
{
    static constexpr uint8_t kReturn[] = {0xC3};
    backend::Section section{.block = BytesOf(bank.GetInitialData()),
                             .laneMask = kLaneMaskOffset,
                             .firstSample = kStartSampleOffset,
                             .outputStride = stride,
                             .controls = layout.ControlOffsets(),
                             .steady = bank.GetSection().SteadyOffsets()};
    for (const VoiceLoop* loop : loops) {
        const bool isPassedBy = processes == Part::Others && HasWorkForFirst(loop);
        section.functions.push_back({isPassedBy ? ByteSpan(kReturn) : loop->section.SampleBytes(), {loop->polyOffset}});
    }
    return section;
}

} // namespace

std::unique_ptr<FastCode> FastCode::TryToMake(const StreamProgram& program)
{
    if (!backend::CanTranslate())
        return nullptr;
    try {
        std::unique_ptr<FastCode> code(new FastCode(program));
        return code->m_mono || code->m_plainMono ? std::move(code) : nullptr;
    } catch (const std::bad_alloc&) {
        return nullptr;
    }
}

FastCode::FastCode(const StreamProgram& program) : m_monoBlock(program.m_process.Block().Address())
{
    TranslateBanks(program);
    std::vector<int32_t> linkedChannels = program.m_code.channelOffsets;
    std::erase(linkedChannels, kUnlinkedOffset);
    m_channels.resize(linkedChannels.size() * kChunk);

    Bytes mono;
    do {
        mono = WithReaders(program.m_code.mono->SampleBytes());
        m_mono = Translation::TryToMake({.functions = {{mono, linkedChannels}},
                                         .block = BytesOf(program.m_process.Block()),
                                         .runsWithoutVoices = m_voices.empty(),
                                         .outputStride = kChunk * kLaneBytes,
                                         .controls = program.m_layout.ControlOffsets()});
    } while (DropVoicesThatMeetMono(program)); // which then has to call them, and so stays plain
    if (!m_mono && !m_voices.empty())
        m_plainMono.emplace(LoadCode(mono));
}

/// Those that may touch what the mono code writes, or write what it may touch. Answers whether there were any.
bool FastCode::DropVoicesThatMeetMono(const StreamProgram& program)
{
    std::vector<Extent> writtenByMono =
        backend::OutsideWrites(backend::ReadStatements(program.m_code.mono->SampleBytes()));
    if (m_mono && std::ranges::count(writtenByMono, backend::kAnywhere) > 0)
        writtenByMono = m_mono->OutsideWrites(); // for it has proved where every address leads
    // A recorder writes where a cell leads, and CanRun sees whether a voice may read that. Else it may be typed code.
    const std::span recorders = program.m_layout.Recorders();
    const bool isRecorded = !recorders.empty() && std::erase(writtenByMono, backend::kPointedTo) > 0;

    const auto meetsMono = [&](const Voices& voices) {
        const std::vector<Extent>& written = voices.code->OutsideWrites();
        return voices.code->MayTouch(writtenByMono) || (!written.empty() && (!m_mono || m_mono->MayTouch(written)));
    };
    if (std::erase_if(m_voices, meetsMono) > 0)
        return true;
    const auto readsWaves = [](const Voices& voices) { return voices.code->MayTouch(std::array{backend::kPointedTo}); };
    if (isRecorded && std::ranges::any_of(m_voices, readsWaves))
        m_recorders = recorders;
    return false;
}

/// A bank can run ahead if each of its loops runs all processes once for every sample, and if it touches nothing that
/// other banks write meanwhile.
void FastCode::TranslateBanks(const StreamProgram& program)
{
    if (program.m_polyParts.empty())
        return;
    const std::vector<backend::Statement> mono = backend::ReadStatements(program.m_code.mono->SampleBytes());
    const auto runsInStep = [&](const VoiceLoop* loop) { return backend::RunsInStep(mono, ExtentOf(*loop)); };

    std::vector<Candidate> candidates;
    for (const auto& [plan, bank] : program.m_polyParts) {
        Candidate& candidate = candidates.emplace_back(Candidate{*bank, RunningLoops(*bank)});
        const backend::Section section =
            SectionOf(*bank, candidate.loops, Part::First, program.m_layout, sizeof(Chunk));
        if (!candidate.loops.empty() && std::ranges::all_of(candidate.loops, runsInStep))
            candidate.code = Translation::TryToMake(section);
        candidate.written = candidate.code ? candidate.code->OutsideWrites() : OutsideWritesOf(section);
    }

    for (Candidate& candidate : candidates) {
        const auto mayMeet = [&](const Candidate& other) {
            return &other != &candidate && candidate.code->MayTouch(other.written);
        };
        if (candidate.code && std::ranges::none_of(candidates, mayMeet))
            AddVoices(candidate, program.m_layout);
    }
}

/// Unless the processes behind the first have less to do, and this can't be translated.
void FastCode::AddVoices(Candidate& candidate, const DataLayout& layout)
{
    const auto& [bank, loops, code, written] = candidate;
    std::unique_ptr<Translation> forOthers;
    if (std::ranges::any_of(loops, HasWorkForFirst)) {
        forOthers = Translation::TryToMake(SectionOf(bank, loops, Part::Others, layout, sizeof(Chunk)));
        if (!forOthers)
            return;
    }

    Voices& voices = m_voices.emplace_back(
        Voices{&bank, std::move(candidate.code), std::move(forOthers), LowArray<Chunk>(loops.size()),
               std::make_unique_for_overwrite<Chunk[]>(ProcessTable::kCapacity * loops.size())});
    for (const VoiceLoop* loop : loops) {
        const LowPtr<Chunk> sums = voices.sums.Ptr() + voices.readers.size();
        voices.readers.push_back({loop, {sums.As<float>(), kChunk, m_firstSample.Ptr()}});
        voices.mostHeard.push_back(loop->component->IsFirstChannelOnly() ? 1 : ProcessTable::kCapacity);
    }
    if (!written.empty())
        voices.codeInTurns.emplace(LoadCode(LoopsOf(voices.readers)));
}

/// As a function of their own, which runs ahead.
Bytes FastCode::LoopsOf(std::span<const Reader> readers)
{
    constexpr size_t kMostBytes = 1000;
    Bytes bytes(kMostBytes * readers.size());
    CodeBuffer code(bytes);
    AssemblePrologue(code);
    for (const auto& [loop, sums] : readers)
        loop->CompileRunningAhead(sums, code);
    AssembleEpilogue(code);
    bytes.resize(code.Size());
    return bytes;
}

/// No jump leads over those loops, so the code around them can stay as it is.
Bytes FastCode::WithReaders(ByteSpan mono) const
{
    std::vector<Reader> readers;
    for (const Voices& voices : m_voices)
        std::ranges::copy(voices.readers, std::back_inserter(readers));
    std::ranges::sort(readers, {}, [](const Reader& reader) { return reader.loop->position; });
    Bytes bytes(mono.size()); // to read is shorter than to loop
    CodeBuffer code(bytes);
    size_t copied = 0;
    for (const auto& [loop, sums] : readers) {
        const Extent extent = ExtentOf(*loop);
        code.Append(mono.first(extent.first).subspan(copied));
        loop->CompileReading(sums, code);
        copied = extent.last + 1;
    }
    code.Append(mono.subspan(copied));
    bytes.resize(code.Size());
    return bytes;
}
