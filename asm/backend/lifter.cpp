#include "asm/backend/lifter.h"

#include "asm/backend/refusal.h"
#include "asm/backend/statement.h"
#include "asm/backend/x87_stack.h"

#include <algorithm>
#include <bit>

namespace backend {

namespace {

using Kind = Operand::Kind;

/// How many statements loops may add to a function as they unroll. More would take longer than a sample lasts.
constexpr int kMostUnrolled = 300'000;

/// A mask of fewer would leave more than one sample in 64 to the plain code, and each change of code costs several.
/// Without voices, it is one in 16: they would all have to change too, each at samples of its own.
constexpr int kFewestMaskBits = 6, kFewestMaskBitsWithoutVoices = 4;

/// What a general register or a place on the stack holds.
struct Word {
    enum class Is : uint8_t { Unknown, Number, Block, CallersEbx, CallersEsi, CallersEbp };

    Is is = Is::Unknown;
    Integer number;

    bool operator==(const Word&) const = default;
};

/// The flags, as the two numbers that a comparison would have set them by.
struct Comparison {
    Integer left, right;
    bool knowsOrder = true; ///< and not only whether they are equal
};

struct Registers {
    std::array<Word, kRegisterCount> general;
    std::array<Vector, 8> xmm;
    std::vector<Word> stack;
};

/// A jump that only some processes take, or only on some samples, and whose target is still ahead.
struct OpenJump {
    int from, to;
    Value firstNode;
    Registers registers;
};

class Lifter {
public:
    Lifter(const Section& section, Lifted& lifted)
        : m_section(section), m_lifted(lifted), m_graph(lifted.graph), m_memory(m_graph), m_x87(m_graph)
    {
    }

    void Run() &&
    {
        int output = 0;
        for (const Section::Function& function : m_section.functions) {
            m_statements = ReadStatements(function.code);
            RunFunction();
            for (const int32_t offset : function.outputs) {
                Value value = SlotAt(offset);
                if (m_section.laneMask)
                    value = m_graph.Make(Op::And, value, SlotAt(*m_section.laneMask));
                m_graph.Append({.op = Op::Output, .a = value, .number = output++});
            }
        }
        m_lifted.accesses = std::move(m_memory).Finish();
        MarkSteadySlots();
    }

private:
    using Rule = void (*)(Lifter&, const Statement&);
    static const std::unordered_map<std::string_view, Rule> kRules;

    void RunFunction()
    {
        using enum Word::Is;
        Registers entry;
        entry.general[kEcx] = {Number, {{m_graph.Make(Op::Counter)}}};
        entry.general[kEdi] = {Block};
        entry.general[kEbx] = {CallersEbx};
        entry.general[kEsi] = {CallersEsi};
        entry.general[kEbp] = {CallersEbp};
        m_registers = entry;
        m_flags.reset();

        int budget = m_statements.size() + kMostUnrolled;
        for (m_next = 0;;) {
            while (!m_jumps.empty() && m_jumps.back().to == m_next)
                Land();
            const Statement& statement = m_statements.at(m_next++);
            if (statement.mnemonic == "ret")
                break;
            const auto rule = kRules.find(statement.mnemonic);
            RefuseIf(rule == kRules.end(), "has an instruction that only plain code can run");
            RefuseIf(--budget < 0, "has too long a loop");
            rule->second(*this, statement);
        }

        RefuseIf(!m_jumps.empty(), "returns on a condition");
        RefuseIf(!m_registers.stack.empty() || !m_x87.IsEmpty(), "leaves something on a stack");
        for (const Register kept : {kEbx, kEbp, kEsi, kEdi})
            RefuseIf(m_registers.general[kept] != entry.general[kept], "changes a register of its caller");
    }

    void MarkSteadySlots()
    {
        for (Slot& slot : m_graph.slots) {
            slot.isSteady = slot.space == Space::Block && std::ranges::count(m_section.steady, slot.address) &&
                            slot.after != kNoValue && slot.after != slot.before;
            if (!slot.isSteady)
                continue;
            const Value change = m_graph.Make(Op::Xor, slot.after, slot.before);
            m_graph.change = m_graph.change == kNoValue ? change : m_graph.Make(Op::Or, m_graph.change, change);
        }
    }

    // ---- Operands ---------------------------------------------------------------------------------------------------

    Value SlotAt(int32_t offset) { return m_graph.Join(m_memory.LoadVector({Space::Block, {.constant = offset}})); }

    Place PlaceOf(const Operand& memory)
    {
        const bool isInBlock = m_registers.general[memory.base].is == Word::Is::Block;
        Integer address{.constant = memory.number};
        if (!isInBlock)
            address = Sum(address, NumberIn(memory.base));
        if (memory.index != kNoRegister)
            address = Sum(address, Shifted(Op::ShiftLeft, NumberIn(memory.index), memory.indexShift));
        return {isInBlock ? Space::Block : Space::Outside, address};
    }

    Integer NumberIn(Register name)
    {
        const Word& word = m_registers.general[name];
        RefuseIf(word.is != Word::Is::Number, "reads a register that it hasn't set");
        return word.number;
    }

    Integer Read(const Operand& operand)
    {
        switch (operand.kind) {
        case Kind::Immediate: return {.constant = operand.number};
        case Kind::Register: return NumberIn(operand.base);
        case Kind::Xmm: return IntegerOf(m_registers.xmm[operand.number][0]);
        default: return IntegerOf(m_memory.Load(PlaceOf(operand)));
        }
    }

    void Write(const Operand& operand, Integer number)
    {
        if (operand.Is(Kind::Register))
            m_registers.general[operand.base] = {Word::Is::Number, number};
        else
            m_memory.Store(PlaceOf(operand), ScalarOf(number));
    }

    Vector ReadVector(const Operand& operand)
    {
        return operand.Is(Kind::Xmm) ? m_registers.xmm[operand.number] : m_memory.LoadVector(PlaceOf(operand));
    }

    Value ReadWhole(const Operand& operand) { return m_graph.Join(ReadVector(operand)); }
    void SetXmm(const Operand& operand, Value value) { m_registers.xmm[operand.number] = LanesOf(value); }

    // ---- SSE --------------------------------------------------------------------------------------------------------

    void MoveVector(const Statement& s)
    {
        const Vector vector = ReadVector(s.second);
        if (s.first.Is(Kind::Xmm))
            m_registers.xmm[s.first.number] = vector;
        else
            StoreVector(PlaceOf(s.first), m_registers.xmm[s.second.number]);
    }

    /// What goes into a steady slot is most likely there already, so the code needn't wait for it.
    void StoreVector(Place place, Vector& xmm)
    {
        const Vector stored = xmm;
        if (place.space == Space::Block && place.address.IsConstant() &&
            std::ranges::count(m_section.steady, place.address.constant))
            xmm = LanesOf(m_graph.Make(Op::Expect, m_graph.Join(stored), SlotAt(place.address.constant)));
        m_memory.StoreVector(place, stored);
    }

    void Binary(const Statement& s, Op op, int32_t number = 0)
    {
        if (op == Op::Xor && s.first.number == s.second.number)
            return SetXmm(s.first, m_graph.Constant(0));
        const Value a = ReadWhole(s.first), b = ReadWhole(s.second);
        SetXmm(s.first, m_graph.MakeWith(number, op, a, b));
    }

    void Unary(const Statement& s, Op op) { SetXmm(s.first, m_graph.Make(op, ReadWhole(s.second))); }

    void ShiftVector(const Statement& s)
    {
        SetXmm(s.first, m_graph.MakeWith(s.second.number, Op::ShiftLeft, ReadWhole(s.first)));
    }

    /// Makes no node: the lanes only change their places.
    void Shuffle(const Statement& s)
    {
        const Vector a = ReadVector(s.first), b = ReadVector(s.second);
        const auto pick = [&](int lane) { return s.third.number >> 2 * lane & 3; };
        m_registers.xmm[s.first.number] = {a[pick(0)], a[pick(1)], b[pick(2)], b[pick(3)]};
    }

    void NarrowVector(const Statement& s, Op op)
    {
        const Value half = ReadWhole(s.second), narrow = m_graph.Make(op, half, half), zero = m_graph.Constant(0);
        m_registers.xmm[s.first.number] = {{{narrow, 0}, {narrow, 1}, {zero}, {zero}}};
    }

    // ---- The x87 ----------------------------------------------------------------------------------------------------

    void LoadReal(const Operand& from)
    {
        if (from.Is(Kind::X87))
            return m_x87.PushCopy(from.number);
        const Place place = PlaceOf(from);
        const Scalar first = m_memory.Load(place);
        if (from.bytes == sizeof(double))
            m_x87.PushDouble(first, m_memory.Load(place + kLaneBytes));
        else
            m_x87.PushFloat(first);
    }

    void LoadInt(const Operand& from)
    {
        RefuseIf(from.bytes != kLaneBytes, "loads a part of a lane");
        m_x87.PushInt(m_memory.Load(PlaceOf(from)));
    }

    void StoreReal(const Operand& to)
    {
        if (to.Is(Kind::X87))
            return m_x87.CopyTopTo(to.number);
        const Place place = PlaceOf(to);
        if (to.bytes != sizeof(double))
            return m_memory.Store(place, m_x87.AsFloat());
        const auto [low, high] = m_x87.AsDouble();
        m_memory.Store(place, low);
        m_memory.Store(place + kLaneBytes, high);
    }

    void StoreInt(const Operand& to) { m_memory.Store(PlaceOf(to), m_x87.AsInt()); }

    void CombineReals(const Statement& s, Op op)
    {
        if (s.first.Is(Kind::Memory))
            LoadReal(s.first);
        m_x87.Combine(op);
    }

    // ---- Integers ---------------------------------------------------------------------------------------------------

    Integer IntegerOf(Scalar scalar)
    {
        RefuseIf(scalar.value == kNoValue, "reads a register that it hasn't set");
        const Node& node = m_graph[scalar.value];
        return node.op == Op::Constant ? Integer{.constant = node.number} : Integer{scalar};
    }

    Scalar ScalarOf(Integer number)
    {
        if (number.IsConstant())
            return {m_graph.Constant(number.constant)};
        if (number.constant == 0)
            return number.variable;
        return m_graph.Combine(Op::AddInt, number.variable, {m_graph.Constant(number.constant)});
    }

    Integer Sum(Integer a, Integer b)
    {
        const Scalar variable = a.IsConstant()   ? b.variable
                                : b.IsConstant() ? a.variable
                                                 : m_graph.Combine(Op::AddInt, a.variable, b.variable);
        return {variable, a.constant + b.constant};
    }

    Integer Shifted(Op op, Integer number, int bits)
    {
        if (bits == 0)
            return number;
        if (const uint32_t known = number.constant; number.IsConstant())
            return {.constant = static_cast<int32_t>(op == Op::ShiftLeft ? known << bits : known >> bits)};
        const auto [value, lane] = ScalarOf(number);
        return {{m_graph.MakeWith(bits, op, value), lane}};
    }

    void Move(const Statement& s)
    {
        if (s.first.Is(Kind::Register) && s.second.Is(Kind::Register))
            m_registers.general[s.first.base] = m_registers.general[s.second.base];
        else
            Write(s.first, Read(s.second));
    }

    void Add(const Operand& to, Integer addend)
    {
        RefuseIf(to.Is(Kind::Memory) && to.bytes != kLaneBytes, "changes a part of a lane");
        const Integer sum = Sum(Read(to), addend);
        Write(to, sum);
        m_flags = {sum, {}, false};
    }

    void Subtract(const Statement& s)
    {
        const Integer a = Read(s.first), b = Read(s.second);
        Write(s.first, b.IsConstant() ? Sum(a, {.constant = -b.constant})
                                      : Integer{m_graph.Combine(Op::SubtractInt, ScalarOf(a), ScalarOf(b))});
        m_flags = {a, b};
    }

    void Bitwise(const Statement& s, Op op)
    {
        const Integer a = Read(s.first), b = Read(s.second);
        const Integer result =
            a.IsConstant() && b.IsConstant()
                ? Integer{.constant = op == Op::And ? a.constant & b.constant : a.constant | b.constant}
                : Integer{m_graph.Combine(op, ScalarOf(a), ScalarOf(b))};
        Write(s.first, result);
        m_flags = {result, {}};
    }

    void Shift(const Statement& s, Op op)
    {
        Write(s.first, Shifted(op, Read(s.first), s.second.number & 31));
        m_flags.reset();
    }

    void Compare(const Statement& s) { m_flags = {Read(s.first), Read(s.second)}; }

    void Push(Register name) { m_registers.stack.push_back(m_registers.general[name]); }

    void Pop(Register name)
    {
        RefuseIf(m_registers.stack.empty(), "pops more than it has pushed");
        m_registers.general[name] = m_registers.stack.back();
        m_registers.stack.pop_back();
    }

    // ---- Jumps ------------------------------------------------------------------------------------------------------

    enum class Relation { Equal, Less, Greater };

    /// Taken when the relation is as `holds` says.
    void Jump(const Statement& s, Relation relation, bool holds)
    {
        RefuseIf(!m_flags || (relation != Relation::Equal && !m_flags->knowsOrder), "jumps on unknown flags");
        auto [left, right, knowsOrder] = *m_flags;
        if (relation == Relation::Less)
            std::swap(left, right);
        const int to = s.first.number;
        const bool leavesRegion = !m_jumps.empty() && (to < m_jumps.back().from || to > m_jumps.back().to);

        if (left.IsConstant() && right.IsConstant()) {
            if (holds != (relation == Relation::Equal ? left == right : left.constant > right.constant))
                return;
            RefuseIf(leavesRegion, "has jumps that cross");
            m_next = to;
            return;
        }

        RefuseIf(to < m_next, "has a loop whose length it computes");
        RefuseIf(leavesRegion, "has jumps that cross");
        if (relation == Relation::Equal && !holds && right == Integer{} && NeedsPlainCode(to) &&
            LeaveToPlainCode(left)) {
            m_next = to;
            return;
        }
        RefuseIf(!m_x87.IsEmpty(), "jumps with something on the x87 stack");
        const Op op = relation == Relation::Equal ? Op::EqualInt : Op::GreaterInt;
        Value goesOn = m_graph.Spread(m_graph.Combine(op, ScalarOf(left), ScalarOf(right)));
        if (holds)
            goesOn = m_graph.Make(Op::Xor, goesOn, m_graph.Constant(-1));
        if (m_memory.Mask() != kNoValue)
            goesOn = m_graph.Make(Op::And, goesOn, m_memory.Mask());
        m_memory.BeginCondition(goesOn);
        m_jumps.push_back({m_next, to, m_graph.Size(), m_registers});
    }

    /// Whether one of the statements before that does.
    bool NeedsPlainCode(int end) const
    {
        return !std::ranges::all_of(std::span(m_statements).subspan(m_next, end - m_next),
                                    [](const Statement& s) { return kRules.contains(s.mnemonic); });
    }

    /// The samples on which that is zero. False if their numbers don't tell which these are.
    bool LeaveToPlainCode(Integer bits)
    {
        Scalar number{m_graph.Make(Op::Counter)};
        if (m_section.firstSample)
            number = m_graph.Combine(Op::SubtractInt, number, {SlotAt(*m_section.firstSample)});
        const Node masked = m_graph[ScalarOf(bits).value];
        if (masked.op != Op::And || masked.a != number.value || m_graph[masked.b].op != Op::Constant)
            return false;
        const uint32_t mask = m_graph[masked.b].number;
        const int fewestBits = m_section.runsWithoutVoices ? kFewestMaskBitsWithoutVoices : kFewestMaskBits;
        if (std::popcount(mask) < fewestBits || !std::has_single_bit(mask + (mask & -mask)))
            return false;
        m_lifted.plainMasks.insert(mask);
        return true;
    }

    /// The two ways meet, and what they differ in is selected by the mask.
    void Land()
    {
        const OpenJump jump = std::move(m_jumps.back());
        m_jumps.pop_back();
        RefuseIf(jump.registers.stack != m_registers.stack || !m_x87.IsEmpty(), "jumps over a change of a stack");
        m_flags.reset();
        for (int name = 0; name < kRegisterCount; ++name)
            if (m_registers.general[name] != jump.registers.general[name])
                m_registers.general[name] = {};

        const Value mask = m_memory.Mask();
        std::vector<std::pair<Vector*, Node>> selects;
        const auto meet = [&](const Vector& before, Vector& now) {
            if (std::ranges::count(before, kNoValue, &Scalar::value) ||
                std::ranges::count(now, kNoValue, &Scalar::value))
                now = {};
            else if (before != now)
                selects.push_back({&now, {Op::Select, m_graph.Join(before), m_graph.Join(now), mask}});
        };
        for (size_t number = 0; number < m_registers.xmm.size(); ++number)
            meet(jump.registers.xmm[number], m_registers.xmm[number]);
        for (const auto& [slot, before] : m_memory.EndCondition())
            meet(before, m_memory.ContentsOf(slot));

        const Value firstSelect = m_graph.Size();
        for (const auto& [vector, select] : selects)
            *vector = LanesOf(m_graph.Append(select));
        if (m_jumps.empty())
            m_graph.regions.push_back({mask, jump.firstNode, firstSelect, m_graph.Size()});
    }

    const Section& m_section;
    Lifted& m_lifted;
    Graph& m_graph;
    LiftedMemory m_memory;
    X87Stack m_x87;
    Registers m_registers;
    std::optional<Comparison> m_flags;
    std::vector<OpenJump> m_jumps;
    std::vector<Statement> m_statements;
    int m_next = 0; ///< of them
};

#define RULE(mnemonic, ...)                                                                                            \
    {                                                                                                                  \
        mnemonic, [](Lifter& l, const Statement& s) { __VA_ARGS__; }                                                   \
    }

// clang-format off
const std::unordered_map<std::string_view, Lifter::Rule> Lifter::kRules = {
    RULE("movaps",   l.MoveVector(s)),
    RULE("shufps",   l.Shuffle(s)),
    RULE("addps",    l.Binary(s, Op::Add)),
    RULE("subps",    l.Binary(s, Op::Subtract)),
    RULE("mulps",    l.Binary(s, Op::Multiply)),
    RULE("divps",    l.Binary(s, Op::Divide)),
    RULE("maxps",    l.Binary(s, Op::Maximum)),
    RULE("minps",    l.Binary(s, Op::Minimum)),
    RULE("cmpps",    l.Binary(s, Op::Compare, s.third.number & 7)),
    RULE("andps",    l.Binary(s, Op::And)),
    RULE("pand",     l.Binary(s, Op::And)),
    RULE("andnps",   l.Binary(s, Op::AndNot)),
    RULE("orps",     l.Binary(s, Op::Or)),
    RULE("xorps",    l.Binary(s, Op::Xor)),
    RULE("paddd",    l.Binary(s, Op::AddInt)),
    RULE("pcmpgtd",  l.Binary(s, Op::GreaterInt)),
    RULE("addpd",    l.Binary(s, Op::AddDouble)),
    RULE("subpd",    l.Binary(s, Op::SubtractDouble)),
    RULE("pslld",    l.ShiftVector(s)),
    RULE("rcpps",    l.Unary(s, Op::Reciprocal)),
    RULE("sqrtps",   l.Unary(s, Op::SquareRoot)),
    RULE("cvtps2dq", l.Unary(s, Op::ToInt)),
    RULE("cvtdq2ps", l.Unary(s, Op::FromInt)),
    RULE("cvtps2pd", l.Unary(s, Op::Widen)),
    RULE("cvtdq2pd", l.Unary(s, Op::WidenInt)),
    RULE("cvtpd2ps", l.NarrowVector(s, Op::Narrow)),
    RULE("cvtpd2dq", l.NarrowVector(s, Op::NarrowToInt)),

    RULE("fld",      l.LoadReal(s.first)),
    RULE("fild",     l.LoadInt(s.first)),
    RULE("fld1",     l.m_x87.PushFloat({l.m_graph.Constant(std::bit_cast<int32_t>(1.0f))})),
    RULE("fldlg2",   l.m_x87.PushLog10Of2()),
    RULE("fst",      l.StoreReal(s.first)),
    RULE("fstp",     l.StoreReal(s.first), l.m_x87.Pop()),
    RULE("fist",     l.StoreInt(s.first)),
    RULE("fistp",    l.StoreInt(s.first), l.m_x87.Pop()),
    RULE("fxch",     l.m_x87.Exchange()),
    RULE("fadd",     l.CombineReals(s, Op::Add)),
    RULE("fsub",     l.CombineReals(s, Op::Subtract)),
    RULE("fmul",     l.CombineReals(s, Op::Multiply)),
    RULE("frndint",  l.m_x87.Round()),
    RULE("fprem",    l.m_x87.Apply(X87Function::Remainder)),
    RULE("fscale",   l.m_x87.Apply(X87Function::Scale)),
    RULE("fyl2x",    l.m_x87.Apply(X87Function::Log2)),
    RULE("f2xm1",    l.m_x87.Apply(X87Function::Exp2MinusOne)),
    RULE("fsin",     l.m_x87.Apply(X87Function::Sine)),
    RULE("fcos",     l.m_x87.Apply(X87Function::Cosine)),

    RULE("mov",      l.Move(s)),
    RULE("movd",     l.Move(s)),
    RULE("add",      l.Add(s.first, l.Read(s.second))),
    RULE("inc",      l.Add(s.first, {.constant = 1})),
    RULE("dec",      l.Add(s.first, {.constant = -1})),
    RULE("sub",      l.Subtract(s)),
    RULE("and",      l.Bitwise(s, Op::And)),
    RULE("or",       l.Bitwise(s, Op::Or)),
    RULE("shl",      l.Shift(s, Op::ShiftLeft)),
    RULE("shr",      l.Shift(s, Op::ShiftRight)),
    RULE("cmp",      l.Compare(s)),
    RULE("push",     l.Push(s.first.base)),
    RULE("pop",      l.Pop(s.first.base)),

    RULE("jz",       l.Jump(s, Relation::Equal, true)),
    RULE("jnz",      l.Jump(s, Relation::Equal, false)),
    RULE("jl",       l.Jump(s, Relation::Less, true)),
    RULE("jnl",      l.Jump(s, Relation::Less, false)),
    RULE("jg",       l.Jump(s, Relation::Greater, true)),
    RULE("jng",      l.Jump(s, Relation::Greater, false)),
};
// clang-format on

#undef RULE

} // namespace

Lifted Lift(const Section& section)
{
    Lifted lifted;
    Lifter(section, lifted).Run();
    return lifted;
}

} // namespace backend
