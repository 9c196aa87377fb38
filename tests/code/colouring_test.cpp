#include "code/colouring.h"

#include <gmock/gmock.h>

#include <map>

using testing::ElementsAre;
using enum CodeColour;

namespace {

/// A letter under each character of the text; a blank where no span covers it.
std::string Paint(std::string_view text, const std::vector<CFormat>& spans)
{
    const std::map<CodeColour, char> letters = {{Black, 'k'},   {Blue, 'b'},   {DarkOlive, 'd'}, {Green, 'g'},
                                                {Magenta, 'm'}, {Maroon, 'n'}, {Olive, 'o'},     {Red, 'r'}};
    std::string painted(text.size(), ' ');
    for (const CFormat& span : spans)
        painted.replace(span.start, span.end - span.start, span.end - span.start, letters.at(span.colour));
    return painted;
}

void ExpectColours(std::vector<CFormat> (*format)(std::string_view),
                   std::initializer_list<std::pair<std::string_view, std::string_view>> cases)
{
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(Paint(text, format(text)), expected) << text;
}

} // namespace

// clang-format off
TEST(Colouring, AssemblerLanguage)
{
    ExpectColours(FormatAsmCode, {
        {"streamin in_1; movaps xmm0,in_1; /* c */ cmpps xmm0,xmm1,5; // fld1;",
         "mmmmmmmm ggggk mmmmmm bbbbkggggk         mmmmm bbbbkbbbbkok         "},
        {"float w[4]=rand(-1,1); float g=.5; int t=sine; int n=3;",
         "mmmmm gknkk    kookokk mmmmm gkook mmm gkooook mmm gknk"},
        {"jz on; jnz off; jnz 0; on: stage 2; fld1;",
         "mm bbk mmm rrrk mmm nk bbb kkkkkkkk mmmmk"},
        {"fld st(1); fld a b[2]; fstp t[eax]; mov eax,[ebp+8]; and ecx,0xFF; mov [eax],ebx;",
         "mmm   kokk mmm gggkokk mmmm gkbbbkk mmm bbbkkbbb nkk mmm bbbknnnnk mmm kbbbkkbbbk"},
        {"ret; movd xmm0,eax; ret;",
         "mmmk                    "},
    });
}

TEST(Colouring, DspCodeLanguage)
{
    ExpectColours(FormatEasyCode, {
        {"streamin a; polyout b_1; float s=1, t[4]=rand(0,1), u; /* c */ b_1 = a; // s = 1;",
         "mmmmmmmm bm mmmmmmm bbbm ggggg bmdm bmdmmggggmdmdmm bm         bbb m bm          "},
        {"float s,t[2]; stage(0){ hop(4){ t[s]=int(s)+max(t[0],-1)>=sin1(s)<=2; } } loop(2){}",
         "ggggg bmbmdmm gggggmdmm gggmdmm bmbmmggg b mgggmbmdmmddmmmggggmbmmmdm m m ggggmdmmm"},
        {"float s, t[2]; t = 1; s = 1;",
         "ggggg bm bmdmm b            "},
        {"float s; s = s + x; s = 1;",
         "ggggg bm b m b m          "},
    });
}

TEST(Colouring, EventLanguage)
{
    ExpectColours(FormatEventCode, {
        {"floatin a; floatout b; a.trigger(){ b = 1.5; b.trigger(); sleep(); b = (2+3); }",
         "mmmmmmm b  mmmmmmmm b  b ggggggg    b   dddm b ggggggg  m gggggmmm b m      m  "},
        {"polyin a; a.midievent(status,channel,data1,data2){ x.midievent(noteon); } x.trigger(){} y.trigger(){}",
         "mmmmmm b  b ggggggggg                              b gggggggggmbbbbbbmm   b ggggggg                  "},
        {"floatin my_in; floatin b;",
         "mmmmmmm bb               "},
        {"floatin a; /* c */ floatin b;",
         "mmmmmmm b                    "},
        {"floatin a; floatin a; floatin b;",
         "mmmmmmm b  mmmmmmm              "},
    });
}
// clang-format on

TEST(Colouring, SpansComeInTheOrderInWhichTheyWereMatched)
{
    EXPECT_THAT(FormatAsmCode("on:\r\nstage 2;"),
                testing::IsSupersetOf({CFormat{2, 3, Black}, CFormat{0, 3, Blue}, CFormat{11, 12, Maroon}}));
    EXPECT_EQ(FormatAsmCode("on:\r\nstage 2;").back(), (CFormat{5, 13, Black}));
}
