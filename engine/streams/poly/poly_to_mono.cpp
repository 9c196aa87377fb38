#include "engine/streams/poly/poly_to_mono.h"

#include "asm/assembler.h"
#include "asm/engine_dialect.h"
#include "engine/streams/poly/poly_source.h"
#include "engine/streams/poly/voice_bank.h"
#include "engine/streams/program/stream_code.h"
#include "engine/streams/stream_engine.h"
#include "platform/messages.h"
#include "platform/text/text.h"

namespace {

constexpr int kListingOutput = 1;

constexpr const char* kAddLanes = "fld mono[0]; fadd mono[1]; fadd mono[2]; fadd mono[3];"
                                  "fst mono[0]; fst mono[1]; fst mono[2]; fstp mono[3];";

/// Brings the address of this sample's sums into EAX.
std::string LocatingText(const CInstPolyToMono::Sums& sums)
{
    return Format("push ecx; mov eax,%d; mov eax,[eax]; sub ecx,eax; mov eax,ecx; pop ecx;"
                  "and eax,%d; shl eax,4; add eax,%d;",
                  AddressOf(sums.firstSample), sums.count - 1, AddressOf(sums.vectors));
}

/// What runs for every sample. "poly" and "mask" lie in a voice's block and "mono" in the mono block, so EBP moves
/// between them. ESI holds the section's code, and EBX counts the processes down.
std::string SummingText(const CInstPolyToMono::Loop& loop, const StreamCode& section, bool firstOnly,
                        const std::string& finish)
{
    constexpr int kJumpBytes = 6;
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
        mono, AddressOf(section.SampleFunction()), count, bodyBytes);

    // clang-format on
    return head + body + Format("mov ebp,%d; %s pop ebx; pop ebp;", mono, finish.c_str());
}

} // namespace

CInstPolyToMono::CInstPolyToMono(const Placement& placement) : CInst(placement)
{
    QueueAfterLoad();
}

void CInstPolyToMono::Register()
{
    StreamsOf(GetSynth()).PolyToMonos().Add(*this);
}

void CInstPolyToMono::Unregister()
{
    StreamsOf(GetSynth()).PolyToMonos().Remove(*this);
}

// Its part in the mono code

void CInstPolyToMono::R2L_AllocateOffsets(int id, DataLayout& layout, int)
{
    if (m_allocation.Enter(id))
        m_monoOffset = layout.Allocate(*this);
}

std::shared_ptr<StreamCode> CInstPolyToMono::PrepareLoop(const Loop& loop)
{
    const auto code = std::make_shared<StreamCode>();
    m_loop = loop;
    m_code = code;
    m_loopPosition.reset();
    return code;
}

void CInstPolyToMono::R2L_Compile(int id, int, CodeBuffer& code, int)
{
    if (id != m_loop.pass || m_loopPosition)
        return;
    m_loopPosition = code.Size();
    m_polyOffset = In(0).GetOffset();
    CompileLoop(IsFirstChannelOnly() ? "" : kAddLanes, code);
    m_loopSize = code.Size() - *m_loopPosition;
}

void CInstPolyToMono::CompileLoop(const std::string& finish, CodeBuffer& code) const
{
    AssembleText(SummingText(m_loop, *m_code.lock(), IsFirstChannelOnly(), finish),
                 {{"poly", m_polyOffset}, {"mono", m_monoOffset}, {"mask", kLaneMaskOffset}}, code);
}

void CInstPolyToMono::CompileRunningAhead(const Sums& sums, CodeBuffer& code) const
{
    CompileLoop("", code);
    AssembleText("movaps xmm0,mono;", {{"mono", m_monoOffset}}, code);
    AssembleAsmSnippet(LocatingText(sums) + "movaps [eax],xmm0;", code);
}

void CInstPolyToMono::CompileReading(const Sums& sums, CodeBuffer& code) const
{
    AssembleAsmSnippet(LocatingText(sums) + "movaps xmm0,[eax];", code);
    AssembleText(Format("movaps mono,xmm0; %s", IsFirstChannelOnly() ? "" : kAddLanes), {{"mono", m_monoOffset}}, code);
}

// Its section

void CInstPolyToMono::Survey()
{
    DataLayout alone;
    In(0).AllocateOffsets(NewTriggerId(), alone);
    m_sectionDataSize = alone.Size();
    m_members = {alone.Components().begin(), alone.Components().end()};

    std::vector<CInstPolySource*> sources = StreamsOf(GetSynth()).PolySources().Members();
    std::erase_if(sources, [&](const CInst* source) { return !m_members.contains(source); });
    m_source = sources.empty() ? nullptr : sources.front();
    if (!std::exchange(m_hasSecondSource, sources.size() > 1) && m_hasSecondSource)
        ShowMessage("Two sources of voices feed one Poly to Mono, and only the first is heard. Give each its own.");
}

void CInstPolyToMono::vAllocateOffsets(int id, DataLayout& layout)
{
    In(0).AllocateOffsets(id, layout);
    m_sectionEnd = layout.Size();
}

void CInstPolyToMono::vCompile(int id, StreamCode& code)
{
    code.Compile(StreamCode::Counting::FromStartOfVoice,
                 [&](int stage, CodeBuffer& buffer) { In(0).Compile(id, stage, buffer); });
    if (code.CodeSize() > StreamCode::kWarningSize)
        ShowMessage("CInstPolyToMono::vCompile> error: code exceeded");
    if (code.InitCodeSize() > StreamCode::kWarningSize)
        ShowMessage("CInstPolyToMono::vCompile> error: init code exceeded");
}

void CInstPolyToMono::L2R_GetCompileInsts(int id, InstList& found, int)
{
    if (m_collection.Enter(id))
        found.push_back(this);
}

void CInstPolyToMono::L2R_ReLink(int id, int)
{
    StreamsOf(GetSynth()).ReLink(id, StreamEngine::Rerouted::PolySection);
}

void CInstPolyToMono::L2R_ReLinkAll(int id, int)
{
    if (m_relinkPass.Enter(id))
        In(0).SetInOutType(NewTriggerId(), ConnectorType::Poly);
}

// The listing

void CInstPolyToMono::AnnounceListing()
{
    if (kListingOutput < OutputCount())
        Out(kListingOutput).SendTrigger(NewTriggerId());
}

std::string CInstPolyToMono::R2L_GetString(int, CInstReference*, int)
{
    const std::shared_ptr<const StreamCode> code = m_code.lock();
    return Format("Data Size=%d\r\n", m_sectionDataSize) + (code ? code->Listing() : StreamCode::ListingOf({}, {}));
}
