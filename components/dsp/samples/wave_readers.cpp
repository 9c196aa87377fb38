#include "components/dsp/samples/wave_readers.h"

#include "components/dsp/code_text.h"
#include "model/synth.h"
#include "platform/text/text.h"

#include <algorithm>

namespace {

constexpr const char* kReader = R"(
    float waveindex=0; float protected=0; {declarations}
    push eax; push ebx;
    {hop}
    {load block} cmp eax,0; jz end;
        {find indexes}
        {fetch}
    end:
    pop ebx; pop eax;
)";

constexpr const char* kClampFloats = "mov eax,{float limit}; movaps xmm0,in1; minps xmm0,[eax]; maxps xmm0,zero;";

std::string RoundByX87()
{
    return "movaps protected,xmm0;" + ForEachLane("fld protected[#]; fistp waveindex[#];");
}

/// The pieces of kReader.
struct Steps {
    std::string declarations = "float zero=0;";
    std::string hop;
    std::string findIndexes = kClampFloats + RoundByX87();
    std::string fetch;

    std::string Text() const
    {
        return Fill(kReader,
                    {{"declarations", declarations}, {"hop", hop}, {"find indexes", findIndexes}, {"fetch", fetch}});
    }
};

// What each lane does with its index.

constexpr const char* kFetchStereo = R"(
    mov eax,waveindex[#]; shl eax,3; mov ebx,eax; {load block} add eax,ebx;
    fld [eax]; fstp out0[#]; add eax,4; fld [eax]; fstp out1[#];
)";

constexpr const char* kFetchMonoForBoth = R"(
    mov eax,waveindex[#]; shl eax,2; mov ebx,eax; {load block} add eax,ebx;
    fld [eax]; fst out0[#]; fstp out1[#];
)";

constexpr const char* kFetchMono = R"(
    mov eax,waveindex[#]; shl eax,2; mov ebx,eax; {load block} add eax,ebx;
    fld [eax]; fstp out0[#];
)";

constexpr const char* kFetchMonoFromEbx = "mov eax,waveindex[#]; shl eax,2; add eax,ebx; fld [eax]; fstp out0[#];";

constexpr const char* kFetchByte = R"(
    mov eax,waveindex[#]; mov ebx,eax; {load block} add eax,ebx;
    mov eax,[eax]; and eax,255; mov ttt[#],eax; fild ttt[#]; fstp out0[#];
)";

constexpr const char* kFetchNibbles = R"(
    mov eax,waveindex[#]; mov ebx,eax; {load block} add eax,ebx;
    mov eax,[eax]; and eax,255;
    push eax; shr eax,4; mov out0[#],eax;
    pop eax; and eax,15; mov out1[#],eax;
)";

constexpr const char* kFetchInteger = R"(
    mov eax,waveindex[#]; shl eax,2; mov ebx,eax; {load block} add eax,ebx;
    mov eax,[eax]; mov out0[#],eax;
)";

} // namespace

std::string SampleReader::Text() const
{
    const char* fetchMono = OutputCount() > 1 ? kFetchMonoForBoth : kFetchMono;
    return Steps{.fetch = ForEachLane(GetRowLength() == CMem::kStereo ? kFetchStereo : fetchMono)}.Text();
}

// Wave Read Hop

std::string CInstPolyWaveReadHop::Text() const
{
    Steps steps{.hop = Fill("mov eax,ecx; and eax,{mask}; cmp eax,0; jnz end;", {{"mask", (1 << m_hop) - 1}})};
    steps.findIndexes = Format("%s cvtps2dq xmm0,xmm0; movaps waveindex,xmm0;", kClampFloats);
    steps.fetch = GetRowLength() == CMem::kStereo ? ForEachLane(kFetchStereo)
                                                  : "mov eax,{block}; mov ebx,[eax];" + ForEachLane(kFetchMonoFromEbx);
    return steps.Text();
}

void CInstPolyWaveReadHop::Refresh()
{
    ReadHop(NewTriggerId());
    MemStream::Refresh();
}

void CInstPolyWaveReadHop::L2R_Trigger(int id, int in)
{
    if (in == kHop && ReadHop(id))
        GetSynth().Compile();
    MemStream::L2R_Trigger(id, in);
}

bool CInstPolyWaveReadHop::ReadHop(int id)
{
    constexpr int kLongestHop = 12;
    const int hop = std::clamp(In(kHop).GetInt(id), 0, kLongestHop);
    if (std::exchange(m_hop, hop) == hop)
        return false;
    WriteCode();
    return true;
}

// Bytes and integers

RawReader::RawReader(const Placement& placement, int elementSize, const char* fetch)
    : MemStream(placement), m_elementSize(elementSize), m_fetch(fetch)
{
    WriteCode();
}

std::string RawReader::Text() const
{
    Steps steps{.declarations = "float zero=0; float ttt=0;", .fetch = ForEachLane(m_fetch)};
    if (DeclaredType(In(kIndex)) == ConnectorType::PolyInt) {
        steps.declarations = "int zero=0; float ttt=0;";
        steps.findIndexes = "{clamp integers}";
    }
    return steps.Text();
}

CInstPolyWaveReadByte::CInstPolyWaveReadByte(const Placement& placement) : RawReader(placement, 1, kFetchByte) {}

CInstPolyWaveReadNibbles::CInstPolyWaveReadNibbles(const Placement& placement) : RawReader(placement, 1, kFetchNibbles)
{
}

CInstPolyWaveReadInt::CInstPolyWaveReadInt(const Placement& placement)
    : RawReader(placement, sizeof(int32_t), kFetchInteger)
{
}
