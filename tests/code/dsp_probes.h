#pragma once

#include <string>
#include <vector>

/// Short programs that a one-pass compiler easily gets wrong. With 0.5 at input a, output b must have the value.
struct DspProbe {
    std::string text;
    float expected;
};

inline std::vector<DspProbe> DspProbes()
{
    const auto repeat = [](const std::string& piece, int count) {
        std::string text;
        while (count-- > 0)
            text += piece;
        return text;
    };
    // clang-format off
    std::vector<DspProbe> probes = {
        {"float x[2]; float y[9]=1; x[0]=y[8]; b=x[0];",                        1},
        {"float i[3]=2; float t[3]; t[2]=5; b=t[i[0]];",                        5},
        {"float F1; F1=1; b=F1;",                                               1},
        {"float my_x=3; b=my_x;",                                               3},
        {"float xmmV=3; b=xmmV;",                                               3},
        {"float index=5, outer=2; b=index+outer;",                              7},
        {"b=a+a+a+a+a+a+a+a+a+a;",                                              5},
        {"float t[2]=1, i; b=0" + repeat("+t[i+1]", 12) + ";",                  12},
        {"b=" + repeat("(a+a)+(", 12) + "a" + repeat(")", 12) + ";",            12.5},
        {"float t[2], tmax=100, u[2]=3; t[2]=9; b=t[1]+u[0]+tmax;",             112},
        {"float t[0]=4; b=t[-1];",                                              4},
        {"float a[4], c=2; a[1]=9; b=a+c;",                                     2.5},
        {"stage(2){ b=sin1(0.25); }",                                           1},
        {"b=sin1(40000.25)+cos1(-1000000);",                                    2},
        {"b=1048577-1048576;",                                                  1},
        {"b=0" + repeat("+sin1(0.25)", 70) + ";",                               70},
        {"float s; stage(0){ s=0" + repeat("+cos1(0)", 70) + "; } b=s;",        70},
        {"float s; " + repeat("s=a%a;", 350) + "stage(3){ b=sin1(0.25); }",     1},
        {"hop(2){" + repeat("b=a%a;", 550) + "} b=3;",                          3},
    };
    // clang-format on
    for (DspProbe& probe : probes)
        probe.text.insert(0, "streamin a; streamout b; ");
    return probes;
}
