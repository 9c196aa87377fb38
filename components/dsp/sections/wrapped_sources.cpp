#include "components/dsp/sections/wrapped_sources.h"

#include "asm/assembler.h"
#include "asm/code_buffer.h"
#include "asm/engine_dialect.h"
#include "model/synth.h"
#include "platform/text/text.h"

#include <numeric>

namespace {

/// On eight samples in a row of 4,096, because they run in plain code. The last four overwrite the first, which may have
/// waited for that code to reach the cache.
void EmitTimeStamp(int32_t address, CodeBuffer& code)
{
    AssembleAsmSnippet(Format("push ebx; mov eax,ecx; and eax,4088; cmp eax,0; jnz skip;"
                              "mov eax,ecx; and eax,3; shl eax,3; add eax,%d; mov ebx,eax; rdtsc; mov [ebx],eax;"
                              "skip: pop ebx;",
                              address),
                       code);
}

} // namespace

void CInstOSdown::CompileStage(int id, int stage, CodeBuffer& code)
{
    if (stage != kStage1)
        return In(0).Compile(id, stage, code);

    AssembleText("push eax; mov eax,2;", {}, code);
    const int loop = code.Size();
    AssembleText("push eax;", {}, code);
    In(0).Compile(id, stage, code);
    AssembleText("pop eax; dec eax; cmp eax,0;", {}, code);
    AssembleText(Format("jnz %d; pop eax;", loop - (code.Size() + MeasureAssembly("jnz 0;"))), {}, code);
    AssembleCopy(In(0).GetOffset(), R2L_GetOffset(0), code);
}

void CInstClockCycles::CompileStage(int id, int stage, CodeBuffer& code)
{
    if (stage != kStage1)
        return In(kSignal).Compile(id, stage, code);

    EmitTimeStamp(AddressOf(m_stamps.Ptr().To(&Stamps::start)), code);
    In(kSignal).Compile(id, stage, code);
    EmitTimeStamp(AddressOf(m_stamps.Ptr().To(&Stamps::end)), code);
}

void CInstClockCycles::L2R_Trigger(int, int in)
{
    if (in != kUpdate)
        return;
    {
        const std::scoped_lock lock(GetSynth().EngineLock());
        const Stamps& stamps = m_stamps[m_readingsTaken % kPhases];
        m_readings[m_readingsTaken++ % m_readings.size()] = stamps.end - stamps.start;
    }
    Out(kCycles).SendTrigger(NewTriggerId());
    Out(kDone).SendTrigger(NewTriggerId());
}

int CInstClockCycles::R2L_GetInt(int, int)
{
    return std::accumulate(m_readings.begin(), m_readings.end(), int64_t{0}) / std::ssize(m_readings);
}
