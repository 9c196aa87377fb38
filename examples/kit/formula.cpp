#include "formula.h"

#include "model/wiring/stream_types.h"
#include "platform/text/text.h"

namespace {

Formula Binary(Kind forValues, Kind forStreams, const Formula& a, const Formula& b)
{
    return Formula::Apply(a.IsStream() || b.IsStream() ? forStreams : forValues, {a, b});
}

/// A box that is just wide enough for its text.
Ingredient AddBox(Ingredient beside, Kind kind, const std::string& text)
{
    constexpr int kWidest = 24;
    const int frame = kind == Kind::Float ? 8 : 6; // with its spinner
    const Ingredient box = Around(beside).Add(kind).Holding(text);
    return box.Sized({std::min<int>(frame + box->PropGetValues().front().size() * 0.8f, kWidest), 2});
}

} // namespace

Recipe Around(Ingredient inst)
{
    return Recipe(*inst->GetParent());
}

Ingredient operator>>(const char* text, const LinkEnd& input)
{
    return AddBox(input.owner, Kind::String, text) >> input;
}

Ingredient Formula::operator>>(const LinkEnd& input) const
{
    if (m_source)
        return *m_source >> input;
    return AddBox(input.owner, Kind::Float, Format("%.10g", m_number)) >> input;
}

bool Formula::IsStream() const
{
    return m_source && ::IsStream(m_source->Output().GetType());
}

Formula Formula::Apply(Kind kind, std::initializer_list<Formula> operands)
{
    const auto linked =
        std::ranges::find_if(operands, [](const Formula& operand) { return operand.m_source.has_value(); });
    if (linked == operands.end())
        throw RecipeError("A formula of plain numbers belongs to no module");

    const Ingredient result = Around(linked->m_source->owner).Add(kind);
    for (int in = 0; const Formula& operand : operands)
        operand >> result[in++];
    return result;
}

// clang-format off
Formula operator+(const Formula& a, const Formula& b) { return Binary(Kind::FloatAdd,      Kind::StreamAdd,      a, b); }
Formula operator-(const Formula& a, const Formula& b) { return Binary(Kind::FloatSubtract, Kind::StreamSubtract, a, b); }
Formula operator*(const Formula& a, const Formula& b) { return Binary(Kind::FloatMult,     Kind::StreamMultiply, a, b); }
Formula operator/(const Formula& a, const Formula& b) { return Binary(Kind::FloatDivide,   Kind::StreamDivide,   a, b); }
Formula Min(const Formula& a, const Formula& b)       { return Binary(Kind::FloatMin,      Kind::StreamMin,      a, b); }
Formula Max(const Formula& a, const Formula& b)       { return Binary(Kind::FloatMax,      Kind::StreamMax,      a, b); }

Formula Power(const Formula& base, const Formula& exponent) { return Formula::Apply(Kind::FloatPower, {exponent, base}); }
Formula Log10(const Formula& x)                             { return Formula::Apply(Kind::Log10, {x}); }
Formula WholePart(const Formula& x)                         { return Formula::Apply(Kind::IntAdd, {x, 0}); }
// clang-format on
