/// The engine's own dialect, whole. asm/forms/form.h explains the columns; a row has a listing only where the assembler
/// language lacks the instruction.

#include "asm/forms/notation.h"

namespace {

// clang-format off
constexpr Form kForms[] = {
    {"'add eax,ebx';",                        "03 C3",                   "",                          "-W"},
    {"'add esi,eax';",                        "03 F0",                   "add esi,eax;",              "-W"},
    {"addps X,Y;",                            "0F 58 C0+8x+y",           "",                          "MB-BW"},
    {"addps X,E;",                            "0F 58 85+8x disp",        "",                          "MB-GW"},
    {"add eax,T;",                            "05 id",                   "",                          "MBWYW"},
    {"add eax,E[Q];",                         "03 85 disp",              "",                          "MBWGWYWW"},
    {"andps X,Y;",                            "0F 54 C0+8x+y",           "",                          "MB-BW"},
    {"andps X,E;",                            "0F 54 85+8x disp",        "",                          "MB-GW"},
    {"'and dword ptr[eax+'U],I;",             "wrap 81 A0 disp id",      "and dword ptr[eax+O],I",    "----YW"},
    {"'and eax',I;",                          "25 id",                   "",                          "-WYW"},
    {"'call edi;'",                           "FF D7",                   "call edi;",                 "-"},
    {"'call esi;'",                           "FF D6",                   "call esi;",                 "-"},
    {"'cmp eax,'I;",                          "3D id",                   "",                          "-YW"},
    {"'cmp ebx,'I;",                          "81 FB id",                "cmp ebx,I;",                "-YW"},
    {"cmpps X,E,P;",                          "0F C2 85+8x disp ib",     "",                          "MB-G-YW"},
    {"'dec eax;'",                            "48",                      "dec eax;",                  "-"},
    {"'dec ebx;'",                            "4B",                      "dec ebx;",                  "-"},
    {"divps X,Y;",                            "0F 5E C0+8x+y",           "",                          "MBWBW"},
    {"fadd E[Q];",                            "D8 85 disp",              "fadd dword ptr[ebp+O];",    "-GWYWW"},
    {"fild E[Q];",                            "DB 85 disp",              "",                          "MGWYWW"},
    {"fld [eax];",                            "D9 00",                   "",                          "MWBWW"},
    {"fld E[Q];",                             "D9 85 disp",              "",                          "MGWYWW"},
    {"'fst 'E[Q];",                           "D9 95 disp",              "",                          "MGWYWW"},
    {"'fstp 'E[Q];",                          "D9 9D disp",              "",                          "MGWYWW"},
    {"'fistp 'E[Q];",                         "DB 9D disp",              "",                          "MGWYWW"},
    {"'inc [eax];'",                          "FF 00",                   "",                          "-"},
    {"jnz O;",                                "0F 85 rel",               "",                          "-YW"},
    {"jz O;",                                 "0F 84 rel",               "",                          "-YW"},
    {"jg O;",                                 "0F 8F rel",               "",                          "-YW"},
    {"jl O;",                                 "0F 8C rel",               "",                          "-YW"},
    {"maxps X,E;",                            "0F 5F 85+8x disp",        "",                          "MBWGW"},
    {"minps X,E;",                            "0F 5D 85+8x disp",        "",                          "MBWGW"},
    {"mov eax,E[Q];",                         "8B 85 disp",              "",                          "MBWGWYWW"},
    {"mov E[Q],eax;",                         "89 85 disp",              "",                          "MGWYWW-W"},
    {"'mov ebx,eax';",                        "8B D8",                   "",                          "-W"},
    {"mov edi,dword ptr[ebp+eax*S+U];",       "wrap 8B BC 05+64s disp",  "mov edi,dword ptr[ebp+eax*S+O];", "MBWMMWBWBWYW-WW"},
    {"mov {edi|esi|ebp},dword ptr[{edi|esi|ebp}+{eax|ebx}*S+U];", "",                        "",                          "MBWMMWBWBWYW-WW"},
    {"movaps dword ptr[ebp+eax*S+U],X;",      "0F 29 84+8x 05+64s disp", "",                          "--------Y----BW"},
    {"movaps X,Y;",                           "0F 28 C0+8x+y",           "",                          "MB-BW"},
    {"'movaps dword ptr[esi+'O],X;",          "wrap 0F 29 86+8x disp",   "movaps dword ptr[esi+O],xmmX", "-Y--BW"},
    {"movaps X,E;",                           "0F 28 85+8x disp",        "",                          "MB-GW"},
    {"movaps E,X;",                           "0F 29 85+8x disp",        "",                          "-G-BW"},
    {"'mov eax,[eax];'",                      "8B 00",                   "",                          "-"},
    {"'mov eax,'I;",                          "B8 id",                   "",                          "-YW"},
    {"'mov ebp,'I;",                          "BD id",                   "mov ebp,I;",                "-YW"},
    {"'mov edi,eax';",                        "8B F8",                   "mov edi,eax;",              "-W"},
    {"'mov edi,'I;",                          "BF id",                   "mov edi,I;",                "-YW"},
    {"'mov esi,'I;",                          "BE id",                   "mov esi,I;",                "-YW"},
    {"'mov ebp,eax';",                        "8B E8",                   "mov ebp,eax;",              "-W"},
    {"'mov ebp,edi';",                        "8B EF",                   "",                          "-W"},
    {"'mov ebp,esi';",                        "8B EE",                   "mov ebp,esi;",              "-W"},
    {"mulps X,Y;",                            "0F 59 C0+8x+y",           "",                          "MB-BW"},
    {"mulps X,E;",                            "0F 59 85+8x disp",        "",                          "MB-GW"},
    {"'push ebp';",                           "55",                      "",                          "-W"},
    {"'push esi';",                           "56",                      "push esi;",                 "-W"},
    {"'push eax';",                           "50",                      "",                          "-W"},
    {"'push ebx';",                           "53",                      "",                          "-W"},
    {"'pop ebp';",                            "5D",                      "",                          "-W"},
    {"'pop esi';",                            "5E",                      "pop esi",                   "-W"},
    {"'pop eax';",                            "58",                      "",                          "-W"},
    {"'pop ebx';",                            "5B",                      "",                          "-W"},
    {"rcpps X,Y;",                            "0F 53 C0+8x+y",           "",                          "MBWBW"},
    {"ret;",                                  "C3",                      "",                          "-W"},
    {"shl eax,I;",                            "C1 E0 ib",                "",                          "MBWYW"},
    {"shl E[Q],I;",                           "C1 A5 disp ib",           "shl dword ptr[ebp+O],I;",   "MGWYWWYW"},
    {"subps X,Y;",                            "0F 5C C0+8x+y",           "",                          "MBWBW"},
    {"subps X,E;",                            "0F 5C 85+8x disp",        "",                          "MBWGW"},
    {"xorps X,Y;",                            "0F 57 C0+8x+y",           "xorps xmmX,xmmY;",          "-B-BW"},
    {"float E=F;",                            Role::Float,               0,                           "Mg-YW"},
};
// clang-format on

} // namespace

std::span<const Form> EngineForms()
{
    return kForms;
}
