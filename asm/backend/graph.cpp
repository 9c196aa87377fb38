#include "asm/backend/graph.h"

#include "asm/backend/refusal.h"

#include <algorithm>
#include <bit>
#include <utility>

namespace backend {

namespace {

// The number of a Permute has two bits for each lane, which say where it comes from.
constexpr int kLanesInPlace = 0b11'10'01'00;
constexpr int kInEachLane = 0b01'01'01'01;

} // namespace

const Traits& TraitsOf(Op op)
{
    static constexpr Traits kTraits[] = {
#define OPERATION(name, cycles, lanes, ...) {cycles, Lanes::lanes},
#include "asm/backend/operations.def"
#undef OPERATION
    };
    return kTraits[static_cast<size_t>(op)];
}

Value Graph::Append(const Node& node)
{
    m_nodes.push_back(node);
    return Size() - 1;
}

Value Graph::Make(Op op, Value a, Value b, Value c, int32_t number)
{
    const Lanes lanes = TraitsOf(op).lanes;
    if (lanes == Lanes::Arithmetic)
        for (Value* operand : {&a, &b})
            if (*operand != kNoValue && m_nodes[*operand].op == Op::Quiet)
                *operand = m_nodes[*operand].a;

    if (op == Op::And && m_nodes[a].op == Op::And && m_nodes[b].op == Op::Slot) { // two masks may meet before the loop
        const Node inner = m_nodes[a];
        return Make(Op::And, inner.a, Make(Op::And, inner.b, b));
    }

    if (2 * m_nodes.size() >= m_table.size())
        GrowTable();
    Node node{op, a, b, c, number};
    Value& entry = EntryFor(node);
    if (entry != kNoValue)
        return entry;

    const auto isUniform = [&](Value operand) { return operand == kNoValue || m_nodes[operand].isUniform; };
    const bool treatsAlike = lanes == Lanes::Uniform || lanes == Lanes::Arithmetic || lanes == Lanes::Alike;
    node.isUniform =
        op == Op::Permute ? number % kInEachLane == 0 : treatsAlike && std::ranges::all_of(node.Operands(), isUniform);
    return entry = Append(node);
}

Value& Graph::EntryFor(const Node& node)
{
    const auto keyOf = [](const Node& n) { return std::array{static_cast<int32_t>(n.op), n.a, n.b, n.c, n.number}; };
    const auto key = keyOf(node);
    uint64_t hash = 0;
    for (const uint32_t part : key)
        hash = (hash ^ part) * 0x9E37'79B9'7F4A'7C15;
    for (size_t place = hash >> 32;; ++place)
        if (Value& entry = m_table[place & (m_table.size() - 1)]; entry == kNoValue || keyOf(m_nodes[entry]) == key)
            return entry;
}

void Graph::GrowTable()
{
    const size_t size = std::bit_ceil(4 * m_nodes.size() + 1024);
    for (const Value value : std::exchange(m_table, std::vector(size, kNoValue)))
        if (value != kNoValue)
            EntryFor(m_nodes[value]) = value;
}

Value Graph::Spread(Scalar scalar)
{
    const bool isSpread = m_nodes[scalar.value].isUniform;
    return isSpread ? scalar.value : MakeWith(scalar.lane * kInEachLane, Op::Permute, scalar.value);
}

void Graph::Align(Scalar& a, Scalar& b)
{
    // The counter stays uniform, so that a condition on it needn't be spread again for every sample.
    if (m_nodes[a.value].isUniform && m_nodes[a.value].op != Op::Counter)
        a.lane = b.lane;
    else if (a.lane != b.lane || m_nodes[a.value].isUniform)
        b = {Spread(b), a.lane};
}

Scalar Graph::Combine(Op op, Scalar a, Scalar b)
{
    Align(a, b);
    return {Make(op, a.value, b.value), a.lane};
}

Value Graph::Join(const Vector& vector)
{
    Value joined = kNoValue;
    for (int lane = 0, done = 0; lane < kLaneCount; ++lane) {
        if (done >> lane & 1)
            continue;
        // All the lanes that come from the same node as this one.
        Value source = vector[lane].value;
        RefuseIf(source == kNoValue, "reads a register that it hasn't set");
        int lanes = 0, order = kLanesInPlace;
        for (int other = lane; other < kLaneCount; ++other) {
            if (vector[other].value == source) {
                lanes |= 1 << other;
                order += (vector[other].lane - other) * (1 << 2 * other);
            }
        }
        if (order != kLanesInPlace && !m_nodes[source].isUniform)
            source = MakeWith(order, Op::Permute, source);
        joined = done ? MakeWith(lanes, Op::Blend, joined, source) : source;
        done |= lanes;
    }
    return joined;
}

} // namespace backend
