#include "engine/streams/poly/voice_loop.h"

#include "asm/assembler.h"
#include "asm/engine_dialect.h"
#include "engine/streams/poly/poly_to_mono.h"
#include "engine/streams/poly/voice_bank.h"
#include "platform/text/text.h"

namespace {

constexpr const char* kAddLanes = "fld mono[0]; fadd mono[1]; fadd mono[2]; fadd mono[3];"
                                  "fst mono[0]; fst mono[1]; fst mono[2]; fstp mono[3];";

/// From the sums of the lanes to what the mono code reads.
const char* FinishOf(const VoiceLoop& loop)
{
    return loop.component->IsFirstChannelOnly() ? "" : kAddLanes;
}

/// Brings the address of this sample's sums into EAX.
std::string LocatingText(const VoiceLoop::Sums& sums)
{
    return Format("push ecx; mov eax,%d; mov eax,[eax]; sub ecx,eax; mov eax,ecx; pop ecx;"
                  "and eax,%d; shl eax,4; add eax,%d;",
                  AddressOf(sums.firstSample), sums.count - 1, AddressOf(sums.vectors));
}

/// What runs for every sample. "poly" and "mask" lie in a voice's block and "mono" in the mono block, so EBP moves
/// between them. ESI holds the section's code, and EBX counts the processes down.
void AssembleSumming(const VoiceLoop& loop, const char* finish, CodeBuffer& code)
{
    constexpr int kJumpBytes = 6;
    const bool firstOnly = loop.component->IsFirstChannelOnly();
    const int32_t mono = AddressOf(loop.monoBlock);
    const int32_t table = AddressOf(loop.processes.To(&ProcessTable::dataBlocks));
    const int32_t count = AddressOf(loop.processes.To(firstOnly ? &ProcessTable::countUpToOne : &ProcessTable::count));

    // clang-format off
    std::string body = Format(
        "dec ebx;"
        "mov ebp,%d; mov eax,%d;"
        "add eax,ebx; add eax,ebx; add eax,ebx; add eax,ebx;"
        "mov eax,[eax]; mov edi,eax; call esi;"                              // four voices at once
        "mov ebp,edi; movaps xmm0,poly; andps xmm0,mask;"                    // of which the free ones count as 0
        "mov ebp,%d; movaps xmm1,mono; addps xmm1,xmm0; movaps mono,xmm1;"
        "cmp ebx,0;",
        table, table, mono);
    const int bodyBytes = MeasureAssembly(body) + kJumpBytes;
    body += Format("jnz %d;", -bodyBytes);

    const std::string head = Format(
        "push ebp; push ebx;"
        "xorps xmm0,xmm0; mov ebp,%d; movaps mono,xmm0;"
        "mov esi,%d;"
        "mov eax,%d; mov eax,[eax]; mov ebx,eax; cmp ebx,0; jz %d;",
        mono, AddressOf(loop.section.SampleFunction()), count, bodyBytes);

    // clang-format on
    AssembleText(head + body + Format("mov ebp,%d; %s pop ebx; pop ebp;", mono, finish),
                 {{"poly", loop.polyOffset}, {"mono", loop.monoOffset}, {"mask", kLaneMaskOffset}}, code);
}

} // namespace

void VoiceLoop::Compile(int from, int to, CodeBuffer& code)
{
    position = code.Size();
    polyOffset = from;
    monoOffset = to;
    AssembleSumming(*this, FinishOf(*this), code);
    size = code.Size() - *position;
}

void VoiceLoop::CompileRunningAhead(const Sums& sums, CodeBuffer& code) const
{
    AssembleSumming(*this, "", code);
    AssembleText("movaps xmm0,mono;", {{"mono", monoOffset}}, code);
    AssembleAsmSnippet(LocatingText(sums) + "movaps [eax],xmm0;", code);
}

void VoiceLoop::CompileReading(const Sums& sums, CodeBuffer& code) const
{
    AssembleAsmSnippet(LocatingText(sums) + "movaps xmm0,[eax];", code);
    AssembleText(std::string("movaps mono,xmm0;") + FinishOf(*this), {{"mono", monoOffset}}, code);
}
