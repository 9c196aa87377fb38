/// The assembler language, whole: the reader, both passes, the listing and the check of stored code all follow this
/// table. asm/forms/form.h explains the columns. What an instruction does, the back end has in asm/backend/lifter.cpp;
/// code with one that has no rule there isn't translated, and runs slowly.
///
/// Many instructions are encoded for certain registers only. A last row with R takes the other registers and pads
/// them with NOPs (90), so that the labels behind them stay right.

#include "asm/forms/notation.h"

namespace {

// The connector types that a text can declare, as the catalogue numbers them.
constexpr int kPoly = 5;
// The numbers go into the last column of the declaration rows. An input and an output of one type
// share the number, as `monoin` and `monoout` do, and only the Role tells them apart. They have to
// agree with the catalogue: a change here alone would make texts declare connectors of another
// type.
constexpr int kMono = 6;
// The boolean types have numbers of their own and aren't a flag on the plain ones, so a comparison
// with kPoly doesn't cover this type, nor one with kStream the boolean stream.
constexpr int kPolyBoolean = 25;
// Used by `memin` alone; the table has no row that declares an output of this type.
constexpr int kMem = 35;
constexpr int kStream = 39;
constexpr int kStreamBoolean = 44;

// clang-format off
constexpr Form kForms[] = {
    // SSE arithmetic. A register is tried before a variable, so that xmm0 is not taken for a name.
    {"addps X,Y;",             "0F 58 C0+8x+y",               "addps xmmX,xmmY"},
    {"addps X,V;",             "0F 58 85+8x disp",            "addps xmmX,dword ptr [ebp+O]"},
    {"subps X,Y;",             "0F 5C C0+8x+y",               "subps xmmX,xmmY"},
    {"subps X,V;",             "0F 5C 85+8x disp",            "subps xmmX,dword ptr [ebp+O]"},
    {"mulps X,Y;",             "0F 59 C0+8x+y",               "mulps xmmX,xmmY"},
    {"mulps X,V;",             "0F 59 85+8x disp",            "mulps xmmX,dword ptr [ebp+O]"},
    {"divps X,Y;",             "0F 5E C0+8x+y",               "divps xmmX,xmmY"},
    {"divps X,V;",             "0F 5E 85+8x disp",            "divps xmmX,dword ptr[ebp+O]"},
    {"maxps X,Y;",             "0F 5F C0+8x+y",               "maxps xmmX,xmmY"},
    {"maxps X,V;",             "0F 5F 85+8x disp",            "maxps xmmX,dword ptr [ebp+O]"},
    {"minps X,Y;",             "0F 5D C0+8x+y",               "minps xmmX,xmmY"},
    {"minps X,V;",             "0F 5D 85+8x disp",            "minps xmmX,dword ptr [ebp+O]"},
    {"minps X,[eax];",         "0F 5D 00+8x",                 "minps xmmX,dword ptr[eax]"},
    {"minps X,[ebx];",         "0F 5D 03+8x",                 "minps xmmX,dword ptr[ebx]"},
    {"minps X,[R];",           "90 90 90"},
    {"rcpps X,Y;",             "0F 53 C0+8x+y",               "rcpps xmmX,xmmY;"},
    {"sqrtps X,Y;",            "0F 51 C0+8x+y",               "sqrtps xmmX,xmmY;"},
    {"addpd X,D;",             "66 0F 58 85+8x disp",         "addpd xmmX,xmmword ptr[ebp+O]"},
    {"subpd X,D;",             "66 0F 5C 85+8x disp",         "subpd xmmX,xmmword ptr[ebp+O]"},
    {"paddd X,V;",             "66 0F FE 85+8x disp",         "paddd xmmX,dword ptr[ebp+O]"},

    // SSE masks and bits
    {"andps X,Y;",             "0F 54 C0+8x+y",               "andps xmmX,xmmY"},
    {"andps X,V;",             "0F 54 85+8x disp",            "andps xmmX,dword ptr [ebp+O]"},
    {"andnps X,Y;",            "0F 55 C0+8x+y",               "andnps xmmX,xmmY"},
    {"orps X,Y;",              "0F 56 C0+8x+y",               "orps xmmX,xmmY"},
    {"orps X,V;",              "0F 56 85+8x disp",            "orps xmmX,dword ptr [ebp+O]"},
    {"pand X,V;",              "66 0F DB 85+8x disp",         "pand xmmX,dword ptr[ebp+O]"},
    {"pcmpgtd X,Y;",           "66 0F 66 C0+8x+y",            "pcmpgtd xmmX,xmmY"},
    {"cmpps X,Y,P;",           "0F C2 C0+8x+y ib",            "cmpps xmmX,xmmY,B"},
    {"cmpps X,V,P;",           "0F C2 85+8x disp ib",         "cmpps xmmX,dword ptr [ebp+O],B"},
    {"shufps X,Y,I;",          "0F C6 C0+8x+y ib",            "shufps xmmX,xmmY,B"},
    {"pslld X,I;",             "66 0F 72 F0+x ib",            "pslld xmmX,I;"},

    // SSE conversions
    {"cvtdq2ps X,Y;",          "0F 5B C0+8x+y",               "cvtdq2ps xmmX,xmmY"},
    {"cvtdq2ps X,V;",          "0F 5B 85+8x disp",            "cvtdq2ps xmmX,dword ptr[ebp+O]"},
    {"cvtps2dq X,Y;",          "66 0F 5B C0+8x+y",            "cvtps2dq xmmX,xmmY"},
    {"cvtps2dq X,V;",          "66 0F 5B 85+8x disp",         "cvtps2dq xmmX,dword ptr[ebp+O]"},
    {"cvtps2pd X,Y;",          "0F 5A C0+8x+y",               "cvtps2pd xmmX,xmmY"},
    {"cvtpd2ps X,Y;",          "66 0F 5A C0+8x+y",            "cvtpd2ps xmmX,xmmY"},
    {"cvtpd2dq X,Y;",          "F2 0F E6 C0+8x+y",            "cvtpd2dq xmmX,xmmY"},
    {"cvtdq2pd X,Y;",          "F3 0F E6 C0+8x+y",            "cvtdq2pd xmmX,xmmY"},

    // SSE moves
    {"movaps X,Y;",            "0F 28 C0+8x+y",               "movaps xmmX,xmmY"},
    {"movaps X,V;",            "0F 28 85+8x disp",            "movaps xmmX,dword ptr[ebp+O]"},
    {"movaps V,X;",            "0F 29 85+8x disp",            "movaps dword ptr[ebp+O],xmmX"},
    {"movaps X,W[eax];",       "wrap 0F 28 84+8x 05+64s disp", "movaps xmmX,dword ptr[ebp+eax*S+O]"},
    {"movaps W[eax],X;",       "wrap 0F 29 84+8x 05+64s disp", "movaps dword ptr[ebp+eax*S+O],xmmX"},
    {"movaps X,[eax];",        "0F 28 00+8x",                 "movaps xmmX,dword ptr[eax]"},
    {"movaps X,[ebx];",        "0F 28 03+8x",                 "movaps xmmX,dword ptr[ebx]"},
    {"movaps X,[R];",          "90 90 90"},
    {"movaps [eax],X;",        "0F 29 00+8x",                 "movaps dword ptr[eax],xmmX"},
    {"movaps [ebx],X;",        "0F 29 03+8x",                 "movaps dword ptr[ebx],xmmX"},
    {"movaps [R],X;",          "90 90 90"},
    {"movd eax,X;",            "66 0F 7E C0+8x",              "movd eax,xmmX;"},
    {"movd R,X;",              "90 90 90 90"},

    // x87 arithmetic; fadd, fsub and fmul leave st(1) op st(0) in place of both
    {"fadd;",                  "DE C1",                       "fadd"},
    {"fsub;",                  "DE E9",                       "fsub"},
    {"fmul;",                  "DE C9",                       "fmul"},
    {"fprem;",                 "D9 F8",                       "fprem"},
    {"frndint;",               "D9 FC",                       "frndint"},
    {"fscale;",                "D9 FD",                       "fscale"},
    {"f2xm1;",                 "D9 F0",                       "f2xm1"},
    {"fyl2x;",                 "D9 F1",                       "fyl2x"},
    {"fsin;",                  "D9 FE",                       "fsin"},
    {"fcos;",                  "D9 FF",                       "fcos"},
    {"fsincos;",               "D9 FB",                       "fsincos"},
    {"fptan;",                 "D9 F2",                       "fptan"},
    {"fxch;",                  "D9 C9",                       "fxch"},
    {"fld1;",                  "D9 E8",                       "fld1"},
    {"fldlg2;",                "D9 EC",                       "fldlg2"},

    // x87 loads and stores. A name may follow its mnemonic without a blank, so the longer mnemonic comes first.
    {"fldcw V[K];",            Role::Refused},
    {"fld V[K];",              "D9 85 disp",                  "fld dword ptr[ebp+O]"},
    {"fld W[eax];",            "wrap D9 84 05 disp",          "fld dword ptr[ebp+O+eax]"},
    {"fld st(K);",             "D9 C0+k",                     "fld st(K)"},
    {"fld [eax];",             "D9 00",                       "fld dword ptr[eax]"},
    {"fld [R];",               "90 90"},
    {"fstp V[K];",             "D9 9D disp",                  "fstp dword ptr[ebp+O]"},
    {"fstp W[eax];",           "wrap D9 9C 05 disp",          "fstp dword ptr[ebp+O+eax]"},
    {"fstp st(K);",            "DD D8+k",                     "fstp st(K)"},
    {"fstp [eax];",            "D9 18",                       "fstp dword ptr[eax]"},
    {"fstp [R];",              "90 90"},
    {"fst V[K];",              "D9 95 disp",                  "fst dword ptr[ebp+O]"},
    {"fild V[K];",             "DB 85 disp",                  "fild dword ptr[ebp+O]"},
    {"fild [eax];",            "DF 00",                       "fild word ptr[eax]"},
    {"fild [R];",              "90 90"},
    {"fistp V[K];",            "DB 9D disp",                  "fistp dword ptr[ebp+O]"},
    {"fist V[K];",             "DB 95 disp",                  "fist dword ptr[ebp+O]"},
    {"dfld D[K];",             "DD 85 disp",                  "fld qword ptr[ebp+O]"},
    {"dfstp D[K];",            "DD 9D disp",                  "fstp qword ptr[ebp+O]"},

    // General-purpose moves
    {"mov eax,ecx;",           "8B C1",                       "mov eax,ecx;"},
    {"mov ebx,eax;",           "8B D8",                       "mov ebx,eax;"},
    {"mov ecx,eax;",           "8B C8",                       "mov ecx,eax;"},
    {"mov ebp,edi;",           "8B EF",                       "mov ebp,edi;"},
    {"mov R,R;",               "90 90"},
    {"mov eax,[eax];",         "8B 00",                       "mov eax,[eax];"},
    {"mov ebx,[eax];",         "8B 18",                       "mov ebx,[eax];"},
    {"mov ecx,[eax];",         "8B 08",                       "mov ecx,[eax];"},
    {"mov R,[R];",             "90 90"},
    {"mov [eax],ebp;",         "89 28",                       "mov [eax],ebp;"},
    {"mov [eax],ebx;",         "89 18",                       "mov [eax],ebx;"},
    {"mov [ebx],eax;",         "89 03",                       "mov [ebx],eax;"},
    {"mov [ebx],edx;",         "89 13",                       "mov [ebx],edx;"},
    {"mov [R],R;",             "90 90"},
    {"mov eax,A;",             "B8 id",                       "mov eax,I;"},
    {"mov ebx,A;",             "BB id",                       "mov ebx,I;"},
    {"mov R,A;",               "90 90 90 90 90"},
    {"mov [eax],A;",           "C7 00 id",                    "mov [eax],I;"},
    {"mov [R],A;",             "90 90 90 90 90 90"},
    {"mov eax,V[K];",          "wrap 8B 85 disp",             "mov eax,dword ptr[ebp+O]"},
    {"mov ebx,V[K];",          "8B 9D disp",                  "mov ebx,dword ptr[ebp+O]"},
    {"mov ecx,V[K];",          "8B 8D disp",                  "mov ecx,dword ptr[ebp+O]"},
    {"mov edx,V[K];",          "8B 95 disp",                  "mov edx,dword ptr[ebp+O]"},
    {"mov ebp,V[K];",          "8B AD disp",                  "mov ebp,dword ptr[ebp+O]"},
    {"mov edi,V[K];",          "8B BD disp",                  "mov edi,dword ptr[ebp+O]"},
    {"mov V[K],eax;",          "89 85 disp",                  "mov dword ptr[ebp+O],eax"},
    {"mov V[K],ebx;",          "89 9D disp",                  "mov dword ptr[ebp+O],ebx"},
    {"mov V[K],R;",            "90 90 90 90 90 90"},
    {"mov eax,[ebp+O];",       "8B 85 disp"},

    // General-purpose arithmetic
    {"add eax,ebx;",           "03 C3",                       "add eax,ebx;"},
    {"add R,R;",               "90 90"},
    {"add eax,A;",             "05 id",                       "add eax,I"},
    {"add ebx,A;",             "81 C3 id",                    "add ebx,I"},
    {"add R,A;",               "90 90 90 90 90 90"},
    {"add eax,V[K];",          "03 85 disp",                  "add eax,dword ptr[ebp+O]"},
    {"add R,V[K];",            "90 90 90 90 90 90"},
    {"sub ecx,eax;",           "2B C8",                       "sub ecx,eax;"},
    {"sub R,R;",               "90 90"},
    {"sub eax,A;",             "2D id",                       "sub eax,I;"},
    {"sub R,A;",               "90 90 90 90 90"},
    {"and eax,H;",             "25 id",                       "and eax,I;"},
    {"and ebx,H;",             "81 E3 id",                    "and ebx,I;"},
    {"and ecx,H;",             "81 E1 id",                    "and ecx,I;"},
    {"and R,H;",               "90 90 90 90 90 90"},
    {"or ebx,ecx;",            "0B D9",                       "or ebx,ecx;"},
    {"or R,R;",                "90 90"},
    {"cmp eax,ebx;",           "3B C3",                       "cmp eax,ebx;"},
    {"cmp ebx,eax;",           "3B D8",                       "cmp ebx,eax;"},
    {"cmp R,R;",               "90 90"},
    {"cmp eax,I;",             "3D id",                       "cmp eax,I;"},
    {"cmp R,I;",               "90 90 90 90 90"},
    {"shl eax,I;",             "C1 E0 ib",                    "shl eax,I;"},
    {"shl R,I;",               "90 90 90"},
    {"shr eax,I;",             "C1 E8 ib",                    "shr eax,I;"},
    {"shr R,I;",               "90 90 90"},
    {"inc [eax];",             "FF 00",                       "inc dword ptr[eax];"},
    {"inc [R];",               "90 90"},
    {"rdtsc;",                 "0F 31",                       "rdtsc;"},

    // The stack, calls and jumps
    {"push eax;",              "50",                          "push eax;"},
    {"push ecx;",              "51",                          "push ecx;"},
    {"push ebx;",              "53",                          "push ebx;"},
    {"push ebp;",              "55",                          "push ebp;"},
    {"push R;",                "90"},
    {"pop eax;",               "58",                          "pop eax"},
    {"pop ecx;",               "59",                          "pop ecx"},
    {"pop ebx;",               "5B",                          "pop ebx"},
    {"pop ebp;",               "5D",                          "pop ebp"},
    {"pop R;",                 "90"},
    {"call eax;",              "FF D0",                       "call eax;"},
    {"call R;",                "90 90"},
    {"ret;",                   "C3",                          "ret;"},
    {"jz L;",                  "0F 84 rel",                   "jz O"},
    {"jnz L;",                 "0F 85 rel",                   "jnz O"},
    {"jl L;",                  "0F 8C rel",                   "jl O"},
    {"jnl L;",                 "0F 8D rel",                   "jnl O"},
    {"jng L;",                 "0F 8E rel",                   "jng O"},
    {"jg L;",                  "0F 8F rel",                   "jg O"},
    {"jnz O;",                 "0F 85 rel"},

    // Declarations
    {"float N[C];",            Role::ZeroArray},
    {"float N[C]=F;",          Role::FilledArray},
    {"float N[C]=rand(F,G);",  Role::RandomArray},
    {"float N=F;",             Role::Float},
    {"int N=A;",               Role::Int},
    {"streamin N;",            Role::Input,                   kStream},
    {"polyin N;",              Role::Input,                   kPoly},
    {"monoin N;",              Role::Input,                   kMono},
    {"streamboolin N;",        Role::Input,                   kStreamBoolean},
    {"polyboolin N;",          Role::Input,                   kPolyBoolean},
    {"memin N;",               Role::Input,                   kMem},
    {"streamout N;",           Role::Output,                  kStream},
    {"polyout N;",             Role::Output,                  kPoly},
    {"monoout N;",             Role::Output,                  kMono},
    {"streamboolout N;",       Role::Output,                  kStreamBoolean},
    {"polyboolout N;",         Role::Output,                  kPolyBoolean},

    {"M:",                     Role::Label},
    {"stage I;",               Role::Stage},
};
// clang-format on

} // namespace

// The order of the rows is part of the language. `mov eax,A;` must stand before `mov R,A;`, or the
// padding would take its place and the instruction would turn into NOPs. The padding is as long as
// a real encoding of the same statement: `movd eax,X;` has four bytes and so has `movd R,X;`.
// Where the real ones differ, one is followed: `add eax,A;` has five bytes and `add ebx,A;` six,
// and `add R,A;` pads with six. Changing the length of a padding row moves everything behind it in
// texts that use it.
std::span<const Form> AssemblerForms()
{
    // In the byte column x and y are the register numbers: `addps xmm1,xmm2;` is 0F 58 and C0+8+2,
    // which is CA. In `05+64s`, s is the shift of the scale, so eax*4 has s = 2 and gives 85. Rows
    // may share an encoding, as `mov eax,V[K];` and `mov eax,[ebp+O];` do, but only the first has
    // a listing, and the decoder passes over rows without one. The span refers to a constant array
    // that lives as long as the program, so the pointers to rows that the decoder keeps stay
    // valid.
    return kForms;
}
