#include "components/dsp/code_text.h"

#include "asm/units/var.h"
#include "platform/text/text.h"

std::string Fill(std::string_view text, std::initializer_list<Blank> blanks)
{
    std::string filled(text);
    for (const auto& [name, filling] : blanks)
        filled = ReplaceAll(filled, '{' + std::string(name) + '}', filling);
    return filled;
}

std::string ForEachLane(std::string_view text)
{
    std::string lanes;
    for (int lane = 0; lane < kLaneCount; ++lane)
        lanes += ReplaceAll(text, "#", std::to_string(lane));
    return lanes;
}

std::string LookUpSines(std::string_view variable)
{
    constexpr const char* kLookUp = R"(
        fld {v}[#]; fistp {v}[#];
        mov eax,{v}[#]; and eax,65535; shl eax,2; add eax,sine;
        fld [eax]; fstp {v}[#];
    )";
    return ForEachLane(Fill(kLookUp, {{"v", variable}}));
}

std::string StoreNumber(std::string_view stream)
{
    constexpr const char* kStore = R"(
        movaps xmm0,{stream}; movaps xmm1,xmm0; subps xmm1,xmm0;
        cmpps xmm1,xmm1,7; andps xmm0,xmm1;     // finite numbers less themselves are 0, others NaN
        movaps number,xmm0; fld number[0]; fstp [eax];
    )";
    return Fill(kStore, {{"stream", stream}});
}

std::string LoadPhase(std::string_view syncInput)
{
    constexpr const char* kLoad = R"(
        float prev=0.0;
        movaps xmm2,{sync}; movaps xmm1,prev; movaps prev,xmm2;
        andnps xmm1,xmm2;                       // true now, and false before
        movaps xmm3,var; andnps xmm1,xmm3;
    )";
    return Fill(kLoad, {{"sync", syncInput}});
}

std::string AdvancePhase(std::string_view half)
{
    return Fill("movaps xmm0,in0; mulps xmm0,{half}; addps xmm0,xmm1;", {{"half", half}}) + kWrapAndKeepPhase;
}
