/// The engine's own dialect, whole. asm/forms/form.h explains the columns; a row has a listing only where the assembler
/// language lacks the instruction.

#include "asm/forms/notation.h"

namespace {

// clang-format off
constexpr Form kForms[] = {
    {"'add eax,ebx';",                   "03 C3"},
    {"'add esi,eax';",                   "03 F0",               "add esi,eax;"},
    {"addps X,Y;",                       "0F 58 C0+8x+y"},
    {"addps X,E;",                       "0F 58 85+8x disp"},
    {"add eax,T;",                       "05 id"},
    {"add eax,E[Q];",                    "03 85 disp"},
    {"andps X,Y;",                       "0F 54 C0+8x+y"},
    {"andps X,E;",                       "0F 54 85+8x disp"},
    {"'and dword ptr[eax+'U],I;",        "wrap 81 A0 disp id",  "and dword ptr[eax+O],I"},
    {"'and eax',I;",                     "25 id"},
    {"'call edi;'",                      "FF D7",               "call edi;"},
    {"'call esi;'",                      "FF D6",               "call esi;"},
    {"'cmp eax,'I;",                     "3D id"},
    {"'cmp ebx,'I;",                     "81 FB id",            "cmp ebx,I;"},
    {"cmpps X,E,P;",                     "0F C2 85+8x disp ib"},
    {"'dec eax;'",                       "48",                  "dec eax;"},
    {"'dec ebx;'",                       "4B",                  "dec ebx;"},
    {"divps X,Y;",                       "0F 5E C0+8x+y"},
    {"fadd E[Q];",                       "D8 85 disp",          "fadd dword ptr[ebp+O];"},
    {"fild E[Q];",                       "DB 85 disp"},
    {"fld [eax];",                       "D9 00"},
    {"fld E[Q];",                        "D9 85 disp"},
    {"'fst 'E[Q];",                      "D9 95 disp"},
    {"'fstp 'E[Q];",                     "D9 9D disp"},
    {"'fistp 'E[Q];",                    "DB 9D disp"},
    {"'inc [eax];'",                     "FF 00"},
    {"jnz O;",                           "0F 85 rel"},
    {"jz O;",                            "0F 84 rel"},
    {"jg O;",                            "0F 8F rel"},
    {"jl O;",                            "0F 8C rel"},
    {"maxps X,E;",                       "0F 5F 85+8x disp"},
    {"minps X,E;",                       "0F 5D 85+8x disp"},
    {"mov eax,E[Q];",                    "8B 85 disp"},
    {"mov E[Q],eax;",                    "89 85 disp"},
    {"'mov ebx,eax';",                   "8B D8"},
    {"mov edi,dword ptr[ebp+eax*S+U];",  "wrap 8B BC 05+64s disp", "mov edi,dword ptr[ebp+eax*S+O];"},
    {"mov {edi|esi|ebp},dword ptr[{edi|esi|ebp}+{eax|ebx}*S+U];", ""},
    {"movaps dword ptr[ebp+eax*S+U],X;", "0F 29 84+8x 05+64s disp"},
    {"movaps X,Y;",                      "0F 28 C0+8x+y"},
    {"'movaps dword ptr[esi+'O],X;",     "wrap 0F 29 86+8x disp", "movaps dword ptr[esi+O],xmmX"},
    {"movaps X,E;",                      "0F 28 85+8x disp"},
    {"movaps E,X;",                      "0F 29 85+8x disp"},
    {"'mov eax,[eax];'",                 "8B 00"},
    {"'mov eax,'I;",                     "B8 id"},
    {"'mov ebp,'I;",                     "BD id",               "mov ebp,I;"},
    {"'mov edi,eax';",                   "8B F8",               "mov edi,eax;"},
    {"'mov edi,'I;",                     "BF id",               "mov edi,I;"},
    {"'mov esi,'I;",                     "BE id",               "mov esi,I;"},
    {"'mov ebp,eax';",                   "8B E8",               "mov ebp,eax;"},
    {"'mov ebp,edi';",                   "8B EF"},
    {"'mov ebp,esi';",                   "8B EE",               "mov ebp,esi;"},
    {"mulps X,Y;",                       "0F 59 C0+8x+y"},
    {"mulps X,E;",                       "0F 59 85+8x disp"},
    {"'push ebp';",                      "55"},
    {"'push esi';",                      "56",                  "push esi;"},
    {"'push eax';",                      "50"},
    {"'push ebx';",                      "53"},
    {"'pop ebp';",                       "5D"},
    {"'pop esi';",                       "5E",                  "pop esi"},
    {"'pop eax';",                       "58"},
    {"'pop ebx';",                       "5B"},
    {"rcpps X,Y;",                       "0F 53 C0+8x+y"},
    {"ret;",                             "C3"},
    {"shl eax,I;",                       "C1 E0 ib"},
    {"shl E[Q],I;",                      "C1 A5 disp ib",       "shl dword ptr[ebp+O],I;"},
    {"subps X,Y;",                       "0F 5C C0+8x+y"},
    {"subps X,E;",                       "0F 5C 85+8x disp"},
    {"xorps X,Y;",                       "0F 57 C0+8x+y",       "xorps xmmX,xmmY;"},
    {"float E=F;",                       Role::Float},
};
// clang-format on

} // namespace

std::span<const Form> EngineForms()
{
    return kForms;
}
