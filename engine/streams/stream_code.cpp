#include "engine/streams/stream_code.h"

#include "asm/assembler.h"
#include "asm/disassembler.h"
#include "asm/engine_dialect.h"
#include "asm/entry_stub.h"
#include "platform/text/text.h"

void StreamCode::Compile(Counting counting, const EmitStage& emitStage)
{
    AssemblePrologue(m_sample);
    if (counting == Counting::FromStartOfVoice)
        AssembleAsmSnippet(Format("push ecx; mov eax,[ebp+%d]; sub ecx,eax;", kStartSampleOffset), m_sample);
    for (int stage : kSampleStages)
        emitStage(stage, m_sample);
    if (counting == Counting::FromStartOfVoice)
        AssembleAsmSnippet("pop ecx;", m_sample);
    AssembleEpilogue(m_sample);

    AssemblePrologue(m_init);
    emitStage(kStageInit, m_init);
    AssembleEpilogue(m_init);
}

void StreamCode::RunInitCode(DataBlock& block, int32_t counter) const
{
    RunCode(m_initMemory.Data(), block.Data(), counter);
}

std::string StreamCode::Listing() const
{
    return "***** Init ***** \r\n" + DisassembleCode(m_init.Bytes()) + "***** Sample Rate ***** \r\n" +
           DisassembleCode(m_sample.Bytes());
}
