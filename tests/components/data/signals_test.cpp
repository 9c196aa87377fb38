// Operators, spectra and curves against their definitions, and arrays that meet streams.

#include "support/probe.h"
#include "support/schematic.h"
#include "support/sound/voice_patch.h"

#include "model/messages/point_array.h"
#include "platform/random.h"

#include <complex>
#include <gmock/gmock.h>

namespace {

using Complex = std::complex<double>;
using std::numbers::pi;
using testing::Each;

class Signals : public SchematicTest {
protected:
    Ingredient Source(FloatArray values)
    {
        Probe& probe = Probe::AddTo(*root, {}, {ConnectorType::FloatArray});
        probe.floats = std::move(values);
        return Ingredient(probe);
    }

    FloatArray ArrayOf(Ingredient inst, int out = 0) { return *inst->R2L_GetFloatArray(synth.NewTriggerId(), out); }

    FloatArray Noise(int count)
    {
        FloatArray noise(count);
        std::ranges::generate(noise, [this] { return m_random.Next() * 2.0f / Random::kLargest - 1; });
        return noise;
    }

private:
    Random m_random{7};
};

Complex Bin(const FloatArray& real, const FloatArray& imaginary, int count, int bin)
{
    Complex sum;
    for (int j = 0; j < count; ++j)
        sum += Complex(real[j], imaginary[j]) * std::polar(1.0, -2 * pi * j * bin / count);
    return sum;
}

} // namespace

TEST_F(Signals, OperatorsAgreeWithWiderArithmetic)
{
    using Wide = long double;
    const auto whole = [](Wide x) -> Wide { return static_cast<int32_t>(static_cast<int64_t>(x)); };
    const auto power = [](Wide bits) { return std::exp2(static_cast<int64_t>(bits) & 31); };
#define IS(expression) [&](Wide a, Wide b) -> Wide { return expression; }
    // clang-format off
    const std::pair<Kind, std::function<Wide(Wide, Wide)>> definitions[] = {
        {Kind::FloatAdd, IS(a + b)},               {Kind::IntAdd, IS(whole(a + b))},
        {Kind::FloatSubtract, IS(a - b)},          {Kind::IntSubtract, IS(whole(a - b))},
        {Kind::FloatMult, IS(a * b)},              {Kind::IntMult, IS(whole(a * b))},
        {Kind::FloatDivide, IS(b ? a / b : INFINITY)}, {Kind::IntDivide, IS(b ? whole(a / b) : 0)},
        {Kind::FloatMin, IS(fminl(a, b))},         {Kind::IntMin, IS(fminl(a, b))},
        {Kind::FloatMax, IS(fmaxl(a, b))},         {Kind::IntMax, IS(fmaxl(a, b))},
        {Kind::FloatAbs, IS(fabsl(a))},            {Kind::IntAbs, IS(whole(fabsl(a)))},
        {Kind::FloatInverse, IS(-a)},              {Kind::IntInverse, IS(whole(-a))},
        {Kind::FloatInvert, IS(a ? 1 / a : FLT_MAX)}, {Kind::IntModulus, IS(b ? fmodl(a, b) : 0)},
        {Kind::IntShiftLeft, IS(whole(a * power(b)))}, {Kind::IntShiftRight, IS(floorl(a / power(b)))},
        {Kind::IntAnd, IS(int64_t(a) & int64_t(b))}, {Kind::Not, IS(!a)},
        {Kind::BooleanAnd, IS(a && b)},            {Kind::BooleanOr, IS(a || b)},
        {Kind::FloatEquals, IS(a == b)},           {Kind::IntEquals, IS(a == b)},
        {Kind::FloatLess, IS(a < b)},              {Kind::IntLess, IS(a < b)},
        {Kind::FloatLessOrEqual, IS(a <= b)},      {Kind::IntLessOrEqual, IS(a <= b)},
        {Kind::FloatGreater, IS(a > b)},           {Kind::IntGreater, IS(a > b)},
        {Kind::FloatGreaterOrEqual, IS(a >= b)},   {Kind::IntGreaterOrEqual, IS(a >= b)},
        {Kind::Sin, IS(sinl(a))},                  {Kind::SinInverse, IS(fabsl(a) <= 1 ? asinl(a) : 0)},
        {Kind::Cos, IS(cosl(a))},                  {Kind::CosInverse, IS(fabsl(a) <= 1 ? acosl(a) : 0)},
        {Kind::Tan, IS(fabsl(a) < pi / 2 ? tanl(a) : 0)}, {Kind::TanInverse, IS(atanl(a))},
        {Kind::Sinh, IS(sinhl(a))},                {Kind::Cosh, IS(coshl(a))},
        {Kind::Tanh, IS(tanhl(a))},                {Kind::Log10, IS(a > 0 ? log10l(a) : 0)},
        {Kind::FloatPower, IS(powl(b, a))},
    };
    // clang-format on
#undef IS
    const std::vector<double> floats = {0, 1, -1, 0.25, -2.5, 33, 0x1p70};
    const std::vector<double> ints = {0, 1, -1, 7, -8, 33, INT32_MAX, INT32_MIN};

    for (const auto& [kind, definition] : definitions) {
        const auto op = root.Add(kind);
        const bool takesFloats = op->In(0).GetType() == ConnectorType::Float;
        const auto box = [&] { return root.Add(takesFloats ? Kind::Float : Kind::Int); };
        const Ingredient first = box(), second = box();
        first >> op[0];
        if (op->InputCount() > 1)
            second >> op[1];
        for (const double a : takesFloats ? floats : ints) {
            for (const double b : takesFloats ? floats : ints) {
                first.Holding(a);
                second.Holding(b);
                const int id = synth.NewTriggerId();
                if (takesFloats)
                    EXPECT_THAT(op->Out(0).GetFloat(id), testing::NanSensitiveFloatEq(definition(a, b)))
                        << op->GetName() << " of " << a << ", " << b;
                else
                    EXPECT_EQ(op->Out(0).GetInt(id), definition(a, b)) << op->GetName() << " of " << a << ", " << b;
            }
        }
    }
}

TEST_F(Signals, TransformsAreTheSumsThatDefineThem)
{
    constexpr int kCount = 64;
    const FloatArray real = Noise(100), imaginary = Noise(kCount), zeros(kCount);
    const auto both = [&](Ingredient from, Kind kind) {
        const auto to = from[0] >> root.Add(kind);
        return from[1] >> to[1];
    };
    const auto fft = Source(real) >> root.Add(Kind::Fft), graph = Source(real) >> root.Add(Kind::GraphFft);
    Source(imaginary) >> fft[1];
    const auto back = both(both(both(fft, Kind::RealImgToMagPhase), Kind::MagPhaseToRealImg), Kind::InverseFft);

    ASSERT_EQ(ArrayOf(fft).size(), kCount);
    ASSERT_EQ(ArrayOf(graph).size(), kCount);
    for (int k = 0; k < kCount; ++k) {
        const auto entry = [&](Ingredient pair) { return Complex(ArrayOf(pair, 0)[k], ArrayOf(pair, 1)[k]); };
        EXPECT_LT(abs(entry(fft) - Bin(real, imaginary, kCount, k) / double{kCount}), 1e-7) << k;
        EXPECT_LT(abs(entry(back) - Complex(real[k], imaginary[k])), 1e-5) << k;
        const Complex drawn = std::polar(entry(graph).real(), entry(graph).imag() * pi / 180);
        EXPECT_LT(abs(drawn - Bin(real, zeros, kCount, -k)), 1e-5) << k;
    }
    EXPECT_EQ(ArrayOf(Source(Noise(40'000)) >> root.Add(Kind::GraphFft)).size(), 16'384);
}

TEST_F(Signals, TheBiquadsCurvesAreThoseOfItsImpulseResponse)
{
    const float a[] = {0.25, 0.5, -0.125}, b[] = {1.25, -0.75, 0.5};
    FloatArray impulse(256);
    for (int n = 0; n < 256; ++n)
        impulse[n] =
            ((n < 3 ? a[n] : 0) - (n > 0 ? b[1] * impulse[n - 1] : 0) - (n > 1 ? b[2] * impulse[n - 2] : 0)) / b[0];

    // At a sample rate of 256, a frequency is the number of a bin.
    const auto curve = [&](Kind kind, float start, float end, int count, std::vector<const char*> flags = {}) {
        const auto inst = root.Add(kind);
        int in = 0;
        for (const float value : {a[0], a[1], a[2], b[0], b[1], b[2], start, end, float(count), 256.0f})
            root.Add(Kind::Float).Holding(value) >> inst[in++];
        for (const char* flag : flags)
            root.Add(Kind::Int).Holding(1) >> inst[flag];
        return ArrayOf(inst);
    };
    const auto response = [&](int bin) { return Bin(impulse, FloatArray(256), 256, bin); };

    const FloatArray power = curve(Kind::BiquadFrequencyResponse, 8, 128, 15);
    const FloatArray phase = curve(Kind::BiquadPhaseResponse, 8, 128, 15);
    ASSERT_EQ(power.size(), 15);
    for (int i = 0; i < 15; ++i) {
        EXPECT_NEAR(power[i], norm(response(8 + 8 * i)), 1e-5);
        EXPECT_NEAR(std::remainder(phase[i] - pi / 2 - arg(response(8 + 8 * i)), 2 * pi), 0, 1e-5);
    }
    const FloatArray decibels = curve(Kind::BiquadFrequencyResponse, 1, 128, 7, {"logA", "logF"});
    for (int octave = 0; octave < 7; ++octave)
        EXPECT_NEAR(decibels.at(octave), 20 * std::log10(abs(response(1 << octave))), 1e-4);
    EXPECT_TRUE(curve(Kind::BiquadPhaseResponse, 8, 128, 2e9).empty());
}

TEST_F(Signals, PointsPassASelectorAndAModule)
{
    const auto points = Source({1, 2, 3}) >> root.Add(Kind::GraphToPointArray);
    Source({4, 5}) >> points["y"];
    const Recipe module = root.Module();
    module.Input(ConnectorType::PointArray) >> module.Output(ConnectorType::PointArray);
    points >> root.Add(Kind::Selector)[1] >> module;
    EXPECT_EQ(module->R2L_GetPointArray(synth.NewTriggerId(), 0)->Count(), 2);
}

TEST_F(Signals, EachVoiceReadsItsOwnEntryAndTheFirstIsCaptured)
{
    const VoicePatch patch(root);
    FloatArray table(3000);
    table[2] = 0.125f, table[3] = 0.25f, table[2050] = 9;
    const auto reader = Source(table) >> root.Add(Kind::FloatArrayToPoly), sum = root.Add(Kind::StreamAdd);
    patch.voices[1] >> sum[0];
    patch.Float(1990) >> sum[1];
    sum >> root.Add(Kind::PolyToPolyInt) >> reader["index"];
    const auto capture = reader >> root.Add(Kind::PolyToGraph);
    capture >> patch.mix;
    root.Finish();

    patch.NoteOn(60);
    patch.NoteOn(61);
    EXPECT_THAT(patch.Play(100), Each(0.375f));
    FloatArray expected(2048);
    std::fill_n(expected.begin(), 100, 0.125f);
    EXPECT_EQ(ArrayOf(capture, 1), expected);
}

TEST_F(Signals, TheOldMonoToGraphShowsItsRingAsItLies)
{
    const auto count = AddText(root, 0, "float one=1; movaps xmm0,out0; addps xmm0,one; movaps out0,xmm0;");
    const auto capture = count >> root.Add(Kind::OldMonoToGraph), output = capture >> AddOwn<TestOutput>(root);
    root.Finish();
    EXPECT_EQ(output.As<TestOutput>().Play(1026).back(), 1026);
    const FloatArray cells = ArrayOf(capture, 1);
    EXPECT_EQ(cells.size(), 512);
    EXPECT_THAT(std::span(cells).first(3), testing::ElementsAre(1025, 1026, 3));
}

TEST_F(Signals, ASpectrumOutlivesTheCaptureThatAFileDoesNotHold)
{
    const auto count = AddText(root, 0, "float one=1; movaps xmm0,out0; addps xmm0,one; movaps out0,xmm0;");
    const auto capture = count >> root.Add(Kind::MonoToGraph), fft = capture >> root.Add(Kind::Fft);
    root.Add(Kind::SignalAnalyser) >> fft[1]; // it tells of its array when a file is opened
    const auto output = count >> AddOwn<TestOutput>(root);
    root.Finish();
    output.As<TestOutput>().Play(2000);
    capture->L2R_Trigger(synth.NewTriggerId(), 2);
    const FloatArray spectrum = ArrayOf(fft);
    EXPECT_GT(spectrum[0], 0);
    root->Contents().DeleteInst(*output);
    EXPECT_EQ(*Reloaded()->Root().FindInstByKind(Kind::Fft)->R2L_GetFloatArray(0, 0), spectrum);
}
