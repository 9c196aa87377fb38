#include "components/dsp/samples/wave_writers.h"

#include "components/dsp/code_text.h"

namespace {

constexpr const char* kWriteSamples = R"(
    float waveindex=0; float protected=0; float zero=0; float tooFar=1073741824;
    movaps xmm0,in2; movaps out0,xmm0;
    {pass right}

    push eax; push ebx;
    {load block} cmp eax,0; jz end;
        movaps xmm0,in1; maxps xmm0,zero;
        minps xmm0,tooFar;                  // what fits no integer would become a negative one
        movaps protected,xmm0; fld protected[0]; fistp waveindex[0];
        mov eax,waveindex[0]; mov ebx,eax; mov eax,{integer limit}; mov eax,[eax]; cmp ebx,eax; jg end;

        mov eax,waveindex[0]; shl eax,{shift}; mov ebx,eax; {load block} add eax,ebx;
        {store left}
        {store right}
    end:
    pop ebx; pop eax;
)";

constexpr const char* kWriteByte = R"(
    float waveindex=0; float protected=0; float zero=0; float ttt=0;
    movaps xmm0,in2; movaps out0,xmm0;

    push eax; push ebx; push ecx;
    {load block} cmp eax,0; jz eee;
        {clamp integers}
        mov eax,waveindex[0]; mov ebx,eax; mov eax,{integer limit}; mov eax,[eax]; cmp ebx,eax; jg eee;

        mov eax,waveindex[0]; mov ebx,eax; {load block} add eax,ebx;
        mov ecx,[eax]; and ecx,0xffffff00;  // the three bytes behind it stay
        mov ebx,in2[0]; and ebx,255; or ebx,ecx; mov [eax],ebx;
    eee:
    pop ecx; pop ebx; pop eax;
)";

} // namespace

std::string SampleWriter::Text() const
{
    const bool stereo = OutputCount() == CMem::kStereo;
    return Fill(kWriteSamples, {{"pass right", stereo ? "movaps xmm1,in3; movaps out1,xmm1;" : ""},
                                {"shift", stereo ? 3 : 2},
                                {"store left", StoreNumber("in2")},
                                {"store right", stereo ? "add eax,4;" + StoreNumber("in3") : ""}});
}

std::string CInstMonoWaveWriteByte::Text() const
{
    return kWriteByte;
}
