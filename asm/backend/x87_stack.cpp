/*
 * Models the x87 register stack while code is lifted: each register is a Real that names graph
 * nodes holding its value as doubles, and where it can also as a float. Loads push such registers,
 * Combine and Round replace them with new nodes, and the As methods make the node that a store
 * writes, without popping. Each Real carries a bound on its exponent, which decides whether
 * doubles give what the x87 would. Where they can't, Apply notes a function that is still to be
 * done, and a store as a float or a double hands it to the x87. Anything that neither way covers
 * ends in a refusal.
 */
#include "asm/backend/x87_stack.h"

#include "asm/backend/refusal.h"

#include <algorithm>

namespace backend {

namespace {

constexpr size_t kRegisters = 8;
// As a float these bits are -0, and above a low half of zero they are the double -0. Adding -0
// changes no number, whereas adding +0 would turn -0 into +0; what it does change is a signalling
// NaN, which comes out quiet.
constexpr int32_t kSignBit = INT32_MIN;

// An int is at most 2^31 in size and a whole number, so 32 satisfies both sides of the bound.
constexpr int kIntExponents = 32;
// Floats stay below 2^128, but the smallest denormal is 2^-149, so it is the small end that asks
// for 150.
constexpr int kFloatExponents = 150;
/// Stands for any double. Two of them can be added, but their sum may be more than a double holds.
constexpr int kDoubleExponents = 1022;
/// Marks the one constant that has 64 bits, and is good for nothing but a logarithm.
constexpr int kLog10Of2 = INT32_MAX;

} // namespace

// Answers st(depth). The reference is into the vector, so it doesn't outlive a push, nor a pop of
// that register.
X87Stack::Real& X87Stack::At(int depth)
{
    RefuseIf(depth >= std::ssize(m_stack), "reads an empty x87 register");
    // The top is the back of the vector, so depth counts from its end.
    return m_stack.rbegin()[depth];
}

// A register that arithmetic may use. The sum of two unknown doubles has the bound 1023: it can
// still be stored, as a store would overflow in the same way, but to compute with it would carry
// on an infinity where the x87 still has a number. The bound of the logarithm's constant is
// refused by the same comparison.
X87Stack::Real& X87Stack::Computable(int depth)
{
    RefuseIf(At(depth).function || At(depth).exponents > kDoubleExponents, "computes with more than a double holds");
    return At(depth);
}

void X87Stack::Push(Real real)
{
    RefuseIf(m_stack.size() == kRegisters, "overfills the x87 stack");
    m_stack.push_back(real);
}

void X87Stack::Pop()
{
    // Called only for its check, since pop_back on an empty vector is undefined.
    At(0);
    m_stack.pop_back();
}

// Loads

X87Stack::Real X87Stack::FromFloat(Scalar number)
{
    // The load looks through a Quiet node, because widening quiets a NaN by itself and AsFloat
    // adds the node again where a store needs it.
    const Value value = m_graph[number.value].op == Op::Quiet ? m_graph[number.value].a : number.value;
    // Four floats widen to two vectors of two doubles. Lane 3, for example, is double 1 of
    // halves[1], which is how Half() and lane % 2 find it.
    const std::array halves{m_graph.MakeWith(0, Op::Widen, value), m_graph.MakeWith(1, Op::Widen, value)};
    return {halves, number.lane, kFloatExponents, value, true};
}

void X87Stack::PushFloat(Scalar number)
{
    Push(FromFloat(number));
}

void X87Stack::PushInt(Scalar number)
{
    const auto [value, lane] = number;
    const Value asFloat = m_graph.Make(Op::FromInt, value);
    if (m_graph[value].op == Op::ToInt) // it was a float, so a float can hold it
        return PushFloat({asFloat, lane});
    // 16777217, for example, is no float. The doubles keep it exactly, asFloat has the 16777216
    // that a store as a float gives, and isFloat stays false so that no float arithmetic starts
    // from the rounded number.
    const std::array halves{m_graph.MakeWith(0, Op::WidenInt, value), m_graph.MakeWith(1, Op::WidenInt, value)};
    Push({halves, lane, kIntExponents, asFloat});
}

void X87Stack::PushDouble(Scalar low, Scalar high)
{
    // The two words serve as they are only if they are neighbours in one vector, beginning at lane
    // 0 or 2. Otherwise they are gathered into a new vector, where both doubles are the same.
    if (low.lane % 2 != 0 || high != Scalar{low.value, low.lane + 1})
        low = {m_graph.Join({low, high, low, high}), 0};
    // One vector holds both doubles, so the two halves are the same node, and float lane 2 becomes
    // double lane 1.
    Push({{low.value, low.value}, low.lane / 2, kDoubleExponents});
}

void X87Stack::PushLog10Of2()
{
    // It has no nodes. That is sound because Computable, Narrowed and AsDouble refuse this bound
    // before they touch the halves, and Apply recognises it by the bound alone.
    Push({.halves = {kNoValue, kNoValue}, .exponents = kLog10Of2});
}

// Arithmetic

void X87Stack::Align(Real& a, Real& b)
{
    // Nodes compute lane by lane, so two operands can meet only in the same lane.
    if (a.lane == b.lane)
        return;
    // A uniform float has the same number in all lanes, so naming another lane is enough and costs
    // no node.
    if (a.isFloat && m_graph[a.asFloat].isUniform) {
        a.lane = b.lane;
    } else if (b.isFloat) {
        // Spreading the float and widening it again keeps isFloat, so the result can still be
        // computed as a float.
        b = FromFloat({m_graph.Spread({b.asFloat, b.lane}), a.lane});
    } else {
        // Double 1 of a half begins at float lane 2: for b.lane 3 these are lanes 2 and 3 of
        // halves[1]. The new Real has no asFloat, so a later store as a float narrows the doubles.
        const Scalar low{b.Half(), b.lane % 2 * 2}, high{low.value, low.lane + 1};
        const Value spread = m_graph.Join({low, high, low, high});
        b = {{spread, spread}, a.lane, b.exponents};
    }
}

std::array<Value, 2> X87Stack::OnHalves(Op op, const Real& a, const Real& b)
{
    return {m_graph.Make(op, a.halves[0], b.halves[0]), m_graph.Make(op, a.halves[1], b.halves[1])};
}

void X87Stack::Combine(Op op)
{
    Real &a = Computable(1), &b = Computable(0);
    // Bounds add up in a product and grow by one in a sum. Six floats multiplied reach 900 and
    // stay doubles; a seventh would make 1050, and goes to the x87. Below 1022 a product can
    // neither overflow nor become a denormal that loses digits.
    const int exponents = op == Op::Multiply ? a.exponents + b.exponents : std::max(a.exponents, b.exponents) + 1;
    // Nothing has been popped yet, because Apply pops the second operand of a product itself.
    if (op == Op::Multiply && exponents >= kDoubleExponents)
        return Apply(X87Function::Product);

    Align(a, b);
    const Op wide = op == Op::Add ? Op::AddDouble : op == Op::Subtract ? Op::SubtractDouble : Op::MultiplyDouble;
    // A double has more than twice a float's digits, so to round to it first changes no float.
    const Value asFloat = a.isFloat && b.isFloat ? m_graph.Make(op, a.asFloat, b.asFloat) : kNoValue;
    // isFloat becomes false even if both operands were floats: 1 + 2^-30 is exact as a double,
    // while asFloat already has the 1 that a store gives. Later arithmetic must start from the
    // doubles.
    a = {OnHalves(wide, a, b), a.lane, exponents, asFloat};
    Pop();
}

void X87Stack::Round()
{
    // A rounded float is a float again. For other numbers the bound grows by one, as 3.9 is below
    // 2^2 but rounds to 4, and it is capped because the result is still a double that may be
    // computed with.
    Real& top = Computable(0);
    if (top.isFloat)
        top = FromFloat({m_graph.Make(Op::Round, top.asFloat), top.lane});
    else
        top = {OnHalves(Op::RoundDouble, top, {{kNoValue, kNoValue}}), top.lane,
               std::min(top.exponents + 1, kDoubleExponents)};
}

void X87Stack::Apply(X87Function function)
{
    using enum X87Function;
    // These two consume st(1) as the x87 does; the others with two arguments leave it on the
    // stack.
    const bool replacesBoth = function == Product || function == Log2;
    // The constant times a binary logarithm is a decimal one. Log10 has to come after Log2 in the
    // enumeration, or the test below would ask Computable for the constant, which refuses it.
    if (function == Log2 && At(1).exponents == kLog10Of2)
        function = Log10;

    // These are copies, so that aligning them leaves st(1) as it was where it stays on the stack.
    Real top = Computable(0);
    if (function <= Log2) { // those with two arguments
        Real under = Computable(1);
        Align(top, under);
        top.argument = under.Half();
    }
    top.function = function;
    if (replacesBoth)
        Pop();
    // After the pop this is the place of the former st(1), so the result replaces both.
    At(0) = top;
}

// Stores

Scalar X87Stack::Narrowed(Op op, const Real& real)
{
    // AsInt relies on this check too: the result of a function can't be stored as an int.
    RefuseIf(real.function || real.exponents == kLog10Of2, "stores more than a double holds");
    return {m_graph.Make(op, real.halves[0], real.halves[1]), real.lane};
}

/// The lane that it answers counts floats or doubles, as the result has them.
Scalar X87Stack::ByX87(Op op, const Real& real)
{
    // One lane number does for both operands, because Apply has aligned them.
    const Value result = m_graph.MakeWith(static_cast<int>(*real.function), op, real.Half(), real.argument);
    // Lanes are added to those that the node already has. Lane 3 is double 1 of its half, so it
    // sets the bit of value 2.
    m_graph[result].lanes |= 1 << real.lane % 2;
    return {result, real.lane % 2};
}

Scalar X87Stack::AsFloat()
{
    const Real& top = At(0);
    // This comes before any look at asFloat, which Apply leaves as it was and which still
    // describes the argument, not the result.
    if (top.function)
        return ByX87(Op::X87ToFloat, top);
    if (top.asFloat == kNoValue)
        return Narrowed(Op::Narrow, top);
    const Op op = m_graph[top.asFloat].op;
    // A float that was merely loaded may be a signalling NaN, which the x87 would have quieted on
    // its way through. Results of arithmetic and conversions are quiet already and need no further
    // node.
    const bool isQuiet =
        !top.isFloat || TraitsOf(op).lanes == Lanes::Arithmetic || op == Op::FromInt || op == Op::Round;
    return {isQuiet ? top.asFloat : m_graph.Make(Op::Quiet, top.asFloat, m_graph.Constant(kSignBit)), top.lane};
}

Scalar X87Stack::AsInt()
{
    const Real& top = At(0);
    if (top.isFloat && !top.function)
        return {m_graph.Make(Op::ToInt, top.asFloat), top.lane};
    return Narrowed(Op::NarrowToInt, top);
}

std::array<Scalar, 2> X87Stack::AsDouble()
{
    const Real& top = At(0);
    RefuseIf(top.exponents == kLog10Of2, "stores more than a double holds");
    // Whichever half it is, the lane within it is 0 or 1.
    Scalar result{top.Half(), top.lane % 2};
    if (top.function) {
        result = ByX87(Op::X87ToDouble, top);
    } else if (top.exponents == kDoubleExponents) { // it may be a signalling NaN as it was loaded
        const Scalar zero{m_graph.Constant(0)}, sign{m_graph.Constant(kSignBit)};
        result.value = m_graph.Make(Op::AddDouble, result.value, m_graph.Join({zero, sign, zero, sign}));
    }
    // Double 1 covers float lanes 2 and 3, low word first.
    return {{{result.value, 2 * result.lane}, {result.value, 2 * result.lane + 1}}};
}

} // namespace backend
