/// Instructions that neither assembler has a statement for, but that a listing knows. asm/forms/form.h explains the
/// columns.

#include "asm/forms/notation.h"

namespace {

// clang-format off
constexpr Form kForms[] = {
    {"", "0F 28 86+8x disp",  "movaps xmmX,dword ptr[esi+O]"},
    {"", "0F 55 85+8x disp",  "andnps xmmX,dword ptr [ebp+O]"},
    {"", "66 0F DB C0+8x+y",  "pand xmmX,xmmY"},
    {"", "66 0F FE C0+8x+y",  "paddd xmmX,xmmY"},
    {"", "57",                "push edi;"},
    {"", "5F",                "pop edi;"},
    {"", "89 53 ib",          "mov [ebx+B],edx;"},
    {"", "FE 00",             "inc [eax];"},
    {"", "FF 10",             "call [eax];"},
};
// clang-format on

} // namespace

std::span<const Form> OtherForms()
{
    return kForms;
}
