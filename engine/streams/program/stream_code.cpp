#include "engine/streams/program/stream_code.h"

#include "asm/assembler.h"
#include "asm/disassembler.h"
#include "asm/engine_dialect.h"
#include "asm/running/entry_stub.h"
#include "platform/messages.h"
#include "platform/text/text.h"

void StreamCode::Compile(Counting counting, const EmitStage& emitStage)
{
    AssemblePrologue(m_sample);
    if (counting == Counting::FromStartOfVoice)
        AssembleAsmSnippet(Format("push ecx; mov eax,[ebp+%d]; sub ecx,eax;", kStartSampleOffset), m_sample);
    const int start = m_sample.Size();
    for (int stage : kSampleStages)
        emitStage(stage, m_sample);
    m_isIdle = m_sample.Size() == start;
    if (counting == Counting::FromStartOfVoice)
        AssembleAsmSnippet("pop ecx;", m_sample);
    AssembleEpilogue(m_sample);

    AssemblePrologue(m_init);
    emitStage(kStageInit, m_init);
    AssembleEpilogue(m_init);

    m_listing.clear(); // a component may have asked for it halfway
    if (IsComplete())
        Load();
}

void StreamCode::Load()
{
    try {
        m_sampleFunction.Fill(WidenCode(m_sample.Bytes()));
        m_initFunction.emplace(LoadCode(m_init.Bytes()));
    } catch (const LoadError& fault) {
        ShowMessage(std::string("The code has ") + fault.what());
    }
}

LoopNumber StreamCode::RunInitCode(DataBlock& block, int32_t counter) const
{
    return Enter([&] { return RunCode(m_initFunction->Entry(), block.Address(), counter); });
}

const std::string& StreamCode::Listing(size_t initBytes) const
{
    const ByteSpan init = m_init.Bytes();
    if (m_listing.empty())
        m_listing = ListingOf(init.first(std::min(init.size(), initBytes)), m_sample.Bytes());
    return m_listing;
}

std::string StreamCode::ListingOf(ByteSpan init, ByteSpan sample)
{
    return "***** Init ***** \r\n" + DisassembleCode(init) + "***** Sample Rate ***** \r\n" + DisassembleCode(sample);
}
