#include "components/dsp/samples/wave_array_readers.h"

#include "components/dsp/code_text.h"
#include "components/dsp/samples/mem_stream.h"
#include "model/synth.h"

#include <cmath>

namespace {

constexpr const char* kText = R"(
    float waveindex=0; float base=0; float offset=0; float max=0; float protected=0; float zero=0;
    push eax; push ebx;
    mov eax,{waves}; mov eax,[eax]; cmp eax,0; jz end;
        mov eax,{last wave}; movaps xmm0,in1; minps xmm0,[eax]; maxps xmm0,zero; movaps waveindex,xmm0;
        {find lanes in range}
        {round waveindex}
        {look up waves}

        movaps xmm0,in2; minps xmm0,max; maxps xmm0,zero; movaps protected,xmm0;
        {round to offset}
        {fetch}
        {silence the others}
    end:
    pop ebx; pop eax;
)";

constexpr const char* kLookUpWave = R"(
    mov eax,waveindex[#]; shl eax,2; mov ebx,eax;
    mov eax,{waves}; mov eax,[eax]; add eax,ebx; mov eax,[eax]; mov base[#],eax;
    mov eax,{last indexes}; mov eax,[eax]; add eax,ebx; fld [eax]; fstp max[#];
)";

constexpr const char* kFetch = R"(
    mov eax,base[#]; cmp eax,0; jz skip#;
        mov ebx,eax; mov eax,offset[#];
        {read frame}
    skip#:
)";

constexpr const char* kReadMono = "shl eax,2; add eax,ebx; fld [eax]; fstp out0[#];";
constexpr const char* kReadMonoForBoth = "shl eax,2; add eax,ebx; fld [eax]; fst out0[#]; fstp out1[#];";
constexpr const char* kReadStereo =
    "shl eax,3; add eax,ebx; fld [eax]; fstp out0[#]; add eax,4; fld [eax]; fstp out1[#];";

constexpr const char* kFindLanesInRange = R"(
    float malc=0;
    movaps xmm1,in1; movaps xmm3,[eax]; movaps malc,xmm3; cmpps xmm1,malc,2;
    movaps xmm2,in1; cmpps xmm2,zero,5; andps xmm1,xmm2;
)";

constexpr const char* kSilenceTheOthers = R"(
    movaps xmm4,out0; movaps xmm5,out1; andps xmm4,xmm1; andps xmm5,xmm1; movaps out0,xmm4; movaps out1,xmm5;
)";

} // namespace

WaveArrayReader::WaveArrayReader(const Placement& placement, int channels)
    : CInstDynBase2(placement), m_channels(channels)
{
    WriteCode();
}

void WaveArrayReader::WriteCode()
{
    const bool twoSides = OutputCount() > 1;
    const char* readFrame = m_channels == CMem::kStereo ? kReadStereo : twoSides ? kReadMonoForBoth : kReadMono;
    Recompile(Fill(kText, {{"find lanes in range", twoSides ? kFindLanesInRange : ""},
                           {"round waveindex", ForEachLane("fld waveindex[#]; fistp waveindex[#];")},
                           {"look up waves", ForEachLane(kLookUpWave)},
                           {"round to offset", ForEachLane("fld protected[#]; fistp offset[#];")},
                           {"fetch", ForEachLane(Fill(kFetch, {{"read frame", readFrame}}))},
                           {"silence the others", twoSides ? kSilenceTheOthers : ""},
                           {"last wave", AddressOf(CurrentCells(), &Cells::lastWave)},
                           {"waves", AddressOf(CurrentCells(), &Cells::waves)},
                           {"last indexes", AddressOf(CurrentCells(), &Cells::lastIndexes)}}));
}

void WaveArrayReader::Refresh()
{
    if (In(kWaves).IsLinked())
        Attach();
}

void WaveArrayReader::L2R_Trigger(int, int in)
{
    if (in == kWaves)
        Attach();
}

void WaveArrayReader::Attach()
{
    const MemArray* pulled = In(kWaves).GetMemArray(NewTriggerId());
    m_waves.Take(pulled ? *pulled : MemArray());
    const int channelsBefore = std::exchange(m_channels, ChannelsToRead());
    Tables tables;
    try {
        tables = MakeTables();
    } catch (const LowMemoryFull&) {
        m_waves.Take({});
        TellThatLowMemoryIsFull();
    }
    Publish(std::move(tables));

    if (m_channels != channelsBefore) {
        WriteCode();
        GetSynth().Compile();
    }
}

/// As many as the last wave has.
int WaveArrayReader::ChannelsToRead() const
{
    const MemArray& waves = m_waves.All();
    const auto last = std::find_if(waves.rbegin(), waves.rend(), std::identity());
    return last != waves.rend() ? std::min((*last)->FrameSize(), OutputCount()) : m_channels;
}

WaveArrayReader::Tables WaveArrayReader::MakeTables() const
{
    const MemArray& waves = m_waves.All();
    Tables tables(waves.size());
    for (size_t slot = 0; slot < waves.size(); ++slot) {
        // By the code's frames, not by the wave's own: an array may hold both kinds.
        if (const int frames = waves[slot] ? waves[slot]->Floats().size() / m_channels : 0) {
            tables.waves[slot] = waves[slot]->Address();
            tables.lastIndexes[slot] = FloatLimit(frames - 1);
            tables.uses.push_back(waves[slot]->Use());
        }
    }
    return tables;
}

void WaveArrayReader::Publish(Tables tables)
{
    Cells cells{.waves = tables.waves.Ptr(), .lastIndexes = tables.lastIndexes.Ptr()};
    cells.lastWave.fill(std::ssize(tables.waves) - 1);
    std::swap(m_tables, tables); // the old ones outlive the lock

    const std::scoped_lock lock(GetSynth().EngineLock());
    for (const Low<Cells>& any : m_cells)
        *any = {};
    *CurrentCells() = cells;
}

void WaveArrayReader::Drop(size_t slot)
{
    const std::scoped_lock lock(GetSynth().EngineLock());
    m_tables.waves[slot] = {};
}

CInstMemArrayToStream::CInstMemArrayToStream(const Placement& placement) : WaveArrayReader(placement, CMem::kMono)
{
    constexpr double kAboutPi = 3.1415;
    for (int i = 0; i < kBuiltInLength; ++i) {
        m_builtIn[i] = static_cast<float>(i) / kBuiltInLength;
        m_builtIn[kBuiltInLength + i] = std::sin(kAboutPi * i / kBuiltInLength);
    }
    Tables tables(2);
    tables.waves[0] = m_builtIn.Ptr().As<uint8_t>();
    tables.lastIndexes[0] = kBuiltInLength; // which is the sine's first
    tables.waves[1] = (m_builtIn.Ptr() + kBuiltInLength).As<uint8_t>();
    tables.lastIndexes[1] = kBuiltInLength / 2;
    Publish(std::move(tables));
}
