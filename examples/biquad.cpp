// An effect in the DSP code language: the low-pass filter of Robert Bristow-Johnson's Audio EQ Cookbook.

#include "kit/remark.h"
#include "writer/example.h"

namespace {

constexpr const char* kLowPass = R"(streamin x;
streamout y;

float cutoff = 0.0625; // of the sample rate
float q = 0.7; // more of it rings
float alpha, a0, a1, a2, b0, b1;
float x1, x2, y1, y2;

stage(0)
{
    alpha = sin1(cutoff) / (2*q);
    a0 = 1 + alpha;
    a1 = -2*cos1(cutoff) / a0;
    a2 = (1 - alpha) / a0;
    b1 = (1 - cos1(cutoff)) / a0;
    b0 = b1 / 2;
}

y = b0*x + b1*x1 + b0*x2 - a1*y1 - a2*y2;
x2 = x1; x1 = x;
y2 = y1; y1 = y;
)";

const Example example({.title = "Biquad"}, [](Recipe& root) {
    const auto filter = root.Add(Kind::Code, {16, 4}, "Low-pass").Holding(kLowPass).Sized({52, 46});
    root.Input(ConnectorType::Mono, {4, 6}, "In") >> filter["x"];
    filter["y"] >> root.Output(ConnectorType::Mono, {76, 6}, "Out");
    Remark(root, "An effect in the DSP code language. Click into the code and change the cutoff.", {4, 54});
});

} // namespace
