#include "engine/streams/fast_code.h"

#include "asm/backend/survey.h"
#include "engine/streams/poly_to_mono.h"
#include "engine/streams/stream_program.h"

namespace {

using backend::Extent;
using backend::Translation;

ByteSpan BytesOf(const DataBlock& block)
{
    return {block.Data(), static_cast<size_t>(block.Size())};
}

Extent LoopOf(const CInstPolyToMono& component)
{
    const int first = *component.GetLoopPosition();
    return {first, first + component.GetLoopSize() - 1};
}

/// Those that the routing doesn't pass by, in the order in which they run.
std::vector<CInstPolyToMono*> Running(std::vector<CInstPolyToMono*> consumers)
{
    std::erase_if(consumers, [](const CInstPolyToMono* consumer) { return !consumer->GetLoopPosition(); });
    std::ranges::sort(consumers, {}, &CInstPolyToMono::GetLoopPosition);
    return consumers;
}

} // namespace

std::unique_ptr<FastCode> FastCode::TryToMake(const StreamProgram& program)
{
    if (!backend::CanTranslate())
        return nullptr;
    try {
        auto code = std::make_unique<FastCode>(program);
        return code->m_mono || code->m_plainMono ? std::move(code) : nullptr;
    } catch (const std::bad_alloc&) {
        return nullptr;
    }
}

FastCode::FastCode(const StreamProgram& program) : m_monoBlock(program.m_process.Block().Address())
{
    const Bytes mono = WithReaders(program.m_code.mono->SampleBytes(), TranslateBanks(program));
    std::vector<int32_t> linkedChannels = program.m_code.channelOffsets;
    std::erase(linkedChannels, kUnlinkedOffset);

    m_channels.resize(linkedChannels.size() * kChunk);
    m_mono = Translation::TryToMake({.functions = {{mono, linkedChannels}},
                                     .block = BytesOf(program.m_process.Block()),
                                     .outputStride = kChunk * kLaneBytes,
                                     .controls = program.m_layout.ControlOffsets()});
    if (!m_mono && !m_voices.empty())
        m_plainMono.emplace(LoadCode(mono));
}

/// A bank can run ahead if each of its loops runs all processes once for every sample, and if it reads nothing that
/// other code writes meanwhile.
std::vector<FastCode::Reader> FastCode::TranslateBanks(const StreamProgram& program)
{
    if (program.m_polyParts.empty())
        return {};
    const std::vector<backend::Statement> mono = backend::ReadStatements(program.m_code.mono->SampleBytes());
    std::vector<Extent> written = backend::OutsideWrites(mono);

    const auto translate = [&](const VoiceBank& bank, std::span<CInstPolyToMono* const> consumers) {
        backend::Section section{.block = BytesOf(bank.GetInitialData()),
                                 .laneMask = kLaneMaskOffset,
                                 .outputStride = kChunk * kVectorBytes,
                                 .controls = program.m_layout.ControlOffsets(),
                                 .steady = bank.GetSection().SteadyOffsets()};
        bool canRunAhead = !consumers.empty();
        for (CInstPolyToMono* consumer : consumers) {
            canRunAhead &= !consumer->IsFirstChannelOnly() && backend::RunsInStep(mono, LoopOf(*consumer));
            section.functions.push_back({consumer->GetSectionCode().SampleBytes(), {consumer->GetPolyOffset()}});
        }
        std::unique_ptr<Translation> code = canRunAhead ? Translation::TryToMake(section) : nullptr;
        if (!code) // translated voices write nothing outside
            for (const backend::Section::Function& function : section.functions)
                std::ranges::copy(backend::OutsideWrites(backend::ReadStatements(function.code)),
                                  std::back_inserter(written));
        return code;
    };
    std::vector<std::unique_ptr<Translation>> codes;
    for (const auto& [bank, consumers] : program.m_polyParts)
        codes.push_back(translate(*bank, Running(consumers)));

    std::vector<Reader> readers;
    for (size_t i = 0; i < codes.size(); ++i) {
        if (!codes[i] || codes[i]->MayRead(written))
            continue;
        const std::vector<CInstPolyToMono*> consumers = Running(program.m_polyParts[i].consumers);
        LowArray<float> sums(consumers.size() * kChunk * kLaneCount);
        for (size_t output = 0; output < consumers.size(); ++output)
            readers.push_back({consumers[output], sums.Ptr() + output * kChunk * kLaneCount});
        auto outputs = std::make_unique_for_overwrite<float[]>(ProcessTable::kCapacity * sums.size());
        m_voices.push_back(
            {program.m_polyParts[i].bank.get(), std::move(codes[i]), std::move(sums), std::move(outputs)});
    }
    return readers;
}

/// No jump leads over those loops, so the code around them can stay as it is.
Bytes FastCode::WithReaders(ByteSpan mono, std::vector<Reader> readers) const
{
    std::ranges::sort(readers, {}, [](const Reader& reader) { return reader.component->GetLoopPosition(); });
    Bytes bytes(mono.size()); // to read is shorter than to loop
    CodeBuffer code(bytes);
    size_t copied = 0;
    for (const auto& [component, sums] : readers) {
        const Extent loop = LoopOf(*component);
        code.Append(mono.first(loop.first).subspan(copied));
        component->CompileReading(sums, kChunk, m_firstSample.Ptr(), code);
        copied = loop.last + 1;
    }
    code.Append(mono.subspan(copied));
    bytes.resize(code.Size());
    return bytes;
}
