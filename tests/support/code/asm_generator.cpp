#include "support/code/asm_generator.h"

#include <random>
#include <span>

namespace {

using Choices = std::span<const char* const>;

// "stage" and "release" are what an envelope calls steady. The tame variables are never a NaN: of two, the x87 keeps
// another than SSE does, and a mask could make a number of the difference.
constexpr const char* kHead = R"(
    float a=0.5; float b=-3.25; float c=1e-40; float stage=1e30; float release=7; float tame=0.3; float meek=-2;
    int bits=2139095041; int table=sine;
    float zero=0; float limit=7; float least=-100.5; float most=1e20;
    float ring[8]=0.25; float noise[8]=rand(-1,1);
    movaps xmm0,in0; movaps xmm1,in1; movaps xmm2,a; movaps xmm3,b;
    movaps xmm4,in0; movaps xmm5,in1; movaps xmm6,c; movaps xmm7,tame;
    push ebx;
)";

// What a capital stands for.
constexpr const char* kWritable[] = {"a", "b", "c", "stage", "release", "out0"};
constexpr const char* kReadable[] = {"a", "b", "c", "stage", "release", "out0", "in0", "in1", "bits", "tame"};
constexpr const char* kTame[] = {"tame", "meek"};
constexpr const char* kArrays[] = {"ring", "ring", "noise"};
constexpr const char* kDoubles[] = {"wide", "broad"};
constexpr const char* kPacked[] = {"addps", "subps", "mulps", "divps", "maxps", "minps", "andps", "orps", "movaps"};
constexpr const char* kConversions[] = {"rcpps",    "sqrtps",   "cvtdq2ps", "cvtps2dq", "cvtps2pd",
                                        "cvtpd2ps", "cvtpd2dq", "cvtdq2pd", "andnps",   "pcmpgtd"};
constexpr const char* kReal[] = {"fadd", "fsub", "fmul", "fxch; fsub"};
constexpr const char* kFunctions[] = {"frndint", "fsin", "fcos"};
constexpr const char* kRealStores[] = {"fstp", "fstp", "fistp"};
constexpr const char* kIntegerSteps[] = {"add eax,N", "sub eax,N", "and eax,N",
                                         "shl eax,3", "shr eax,5", "add eax,R[K]"};
constexpr const char* kJumps[] = {"jz", "jnz", "jl", "jnl", "jg", "jng"};

// X is a register, K a lane, E that of a double, N a byte, # every lane in turn, and {} more statements.
constexpr const char* kStatements[] = {
    "P X,X;",
    "P X,X;",
    "P X,R;",
    "P X,R;",
    "movaps W,X;",
    "movaps W,X;",
    "movaps X,W; movaps W,X; movaps W,X;",
    "C X,X;",
    "cmpps X,R,K; cmpps X,X,6;",
    "shufps X,X,N; pslld X,K; paddd X,R; pand X,R;",
    "addpd X,D; subpd X,D;",
    "movaps xmm0,R; maxps xmm0,least; minps xmm0,most; movaps T,xmm0;",

    "fld R[K]; S W[K];",
    "fld R[#]; fld T[#]; O; S W[#];",
    "fld R[#]; fld T[#]; O; fld T[K]; O; fst W[#]; fist W[K]; fld st(0); fstp st(1); S W[#];",
    "fild R[K]; fld1; O; fild R[K]; O; frndint; S W[K];",
    "fld R[#]; fistp c[#]; fild c[#]; fld T[#]; O; fstp W[#];",
    "fld R[#]; F; fstp W[#];",
    "fld T[#]; fld R[#]; fprem; fstp W[#]; fstp st(0);",
    "fld T[K]; fld R[K]; fscale; dfstp D[E]; fstp st(0);",
    "fldlg2; fld R[#]; fyl2x; fstp W[#]; fld T[K]; fld R[K]; fyl2x; fstp W[K];",
    "fld R[K]; dfstp D[E]; dfld D[E]; dfstp D[E]; dfld D[E]; S W[K];",
    "dfld D[E]; fld T[K]; O; dfstp D[E];",

    "mov eax,R[K]; I; I; mov W[K],eax;",
    "movd eax,X; mov ebx,R[K]; add eax,ebx; and ebx,N; add ebx,N; mov W[K],ebx; mov W[K],eax;",
    "push ecx; mov eax,R[K]; sub ecx,eax; and ecx,N; mov ebx,R[K]; or ebx,ecx; mov W[K],ebx; pop ecx;",

    "mov eax,R[#]; and eax,65535; shl eax,2; add eax,sine; fld [eax]; fstp W[#];",
    "mov eax,R[K]; and eax,255; shl eax,4; add eax,table[K]; movaps X,[eax]; mov eax,[eax]; mov W[K],eax;",
    "mov eax,R[#]; and eax,31; shl eax,2; fld A[eax]; fstp W[#];",
    "mov eax,R[#]; and eax,31; shl eax,2; fld R[K]; fstp A[eax];",
    "mov eax,R[K]; and eax,112; movaps A[eax],X; mov eax,ecx; and eax,112; movaps X,A[eax];",
    ("movaps xmm0,R; maxps xmm0,zero; minps xmm0,limit; cvtps2dq xmm0,xmm0; pslld xmm0,4; movd eax,xmm0;"
     "fld A[eax]; fld T[K]; O; fstp A[eax];"),
};

constexpr const char* kBlocks[] = {
    "mov eax,ecx; and eax,3; cmp eax,0; jnz L; {} L:",
    "mov eax,ecx; and eax,N; cmp eax,K; J L; {} L:",
    "mov eax,R[K]; mov ebx,R[K]; cmp ebx,eax; J L; {} L:",
    "mov eax,R[K]; and eax,N; J L; {} L:",
    "mov eax,ecx; and eax,3; add eax,-1; movaps X,R; jnz L; {} L:",
    "mov eax,ecx; and eax,1; jz L; {} mov eax,R[K]; sub eax,N; J L; {} L:",
    "mov eax,3; L: push eax; {} pop eax; add eax,-1; cmp eax,0; jnz L;",
    "mov eax,ecx; and eax,126; jnz L; fld1; fsincos; fstp W[K]; fstp W[K]; {} L:", // for plain code
};

class Generator {
public:
    explicit Generator(unsigned seed) : m_random(seed) {}

    std::string Statements(int most, int depth)
    {
        std::string text;
        for (int count = 1 + Below(most); count > 0; --count) {
            const bool isBlock = depth < 3 && Below(6) == 0;
            const std::string pattern = Filled(Pick(isBlock ? Choices(kBlocks) : kStatements), depth);
            for (char lane = '0'; lane < (pattern.find('#') == pattern.npos ? '1' : '4'); ++lane)
                for (const char character : pattern)
                    text += character == '#' ? lane : character;
            text += '\n';
        }
        return text;
    }

private:
    int Below(int bound) { return m_random() % bound; }
    const char* Pick(Choices choices) { return choices[Below(choices.size())]; }

    std::string Filled(std::string_view pattern, int depth)
    {
        const std::string label = "label" + std::to_string(m_labels++);
        std::string text;
        for (const char character : pattern) {
            switch (character) {
            case 'X': text += "xmm" + std::to_string(Below(8)); break;
            case 'K': text += std::to_string(Below(4)); break;
            case 'E': text += std::to_string(2 * Below(4)); break;
            case 'N': text += std::to_string(Below(256)); break;
            case 'W': text += Pick(kWritable); break;
            case 'R': text += Pick(kReadable); break;
            case 'T': text += Pick(kTame); break;
            case 'A': text += Pick(kArrays); break;
            case 'D': text += Pick(kDoubles); break;
            case 'P': text += Pick(kPacked); break;
            case 'C': text += Pick(kConversions); break;
            case 'O': text += Pick(kReal); break;
            case 'F': text += Pick(kFunctions); break;
            case 'S': text += Pick(kRealStores); break;
            case 'J': text += Pick(kJumps); break;
            case 'I': text += Filled(Pick(kIntegerSteps), depth); break;
            case 'L': text += label; break;
            case '{': text += Statements(8, depth + 1); break;
            case '}': break;
            default: text += character;
            }
        }
        return text;
    }

    std::mt19937 m_random;
    int m_labels = 0;
};

} // namespace

std::string RandomAssemblerText(unsigned seed)
{
    return kHead + Generator(seed).Statements(40, 0) + "pop ebx;";
}
