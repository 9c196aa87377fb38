#include "components/dsp/oscillators/table_steps.h"

#include "components/dsp/code_text.h"

#include <bit>

namespace {

constexpr const char* kDeclarations = R"(
    float var=0.0; float one=1.0; float waveIndex=0.0; float mult={length};
    float half=-0.5; float h=0.5; float max={last row}; float two=2.0;
    float iLower=0.0; float iUpper=0.0; float fRest=0.0; float fUpper=0.0; float fLower=0.0;
    int tff={last row}; int iOne=1;
)";

constexpr const char* kRowOffset = "mov eax,waveIndex[#]; and eax,{last row}; shl eax,{shift}; mov waveIndex[#],eax;";

constexpr const char* kFraction = R"(
    fld out0[#]; fist fRest[#]; fild fRest[#]; fxch; fsub; {shift fraction} fstp fRest[#];
)";

constexpr const char* kInterpolate = R"(
    mov eax,iLower[#]; and eax,{mask}; shl eax,2; add eax,{table}; add eax,waveIndex[#]; fld [eax]; fstp fLower[#];
    mov eax,iUpper[#]; and eax,{mask}; shl eax,2; add eax,{table}; add eax,waveIndex[#]; fld [eax]; fstp fUpper[#];
    fld fLower[#]; fld fLower[#]; fld fUpper[#]; fsub; fld fRest[#]; fmul; fadd; fstp out0[#];
)";

constexpr const char* kToRow = "cvtps2dq xmm2,xmm0; pand xmm2,tff; pslld xmm2,{shift}; movaps waveIndex,xmm2;";
constexpr const char* kToNeighbours = "cvtps2dq xmm2,xmm0; movaps iLower,xmm2; paddd xmm2,iOne; movaps iUpper,xmm2;";

} // namespace

std::string FillTableSteps(std::string_view text, const TableShape& table, std::string_view shiftFraction)
{
    return Fill(text, {{"declarations", kDeclarations},
                       {"round to row", kToRow},
                       {"row offsets", ForEachLane(kRowOffset)},
                       {"neighbours", kToNeighbours},
                       {"fractions", ForEachLane(kFraction)},
                       {"shift fraction", shiftFraction},
                       {"interpolate", ForEachLane(kInterpolate)},
                       {"table", table.address},
                       {"length", table.rowLength},
                       {"mask", table.rowLength - 1},
                       {"shift", std::countr_zero(table.rowLength * sizeof(float))},
                       {"last row", table.lastRow}});
}
