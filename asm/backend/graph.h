#pragma once

/// What one sample computes, as a graph of operations on whole vectors. The lifter draws it, the order sorts it, and
/// the emitter writes a loop around it.
///
/// Nothing in it is a scalar. Where the plain code works on one number, the graph works on all four lanes, and the
/// lifter remembers which lane it meant. An operation is made only once, so when the code goes on to do the same for
/// the other three lanes, it finds their results there already.

#include "asm/units/var.h"

#include <array>

namespace backend {

/// A node, by its place in the graph. Operands come before their users.
using Value = int32_t;
inline constexpr Value kNoValue = -1;

/// A node has up to three operands, a, b and c, and a number.
// clang-format off
enum class Op : uint8_t {
    // Sources
    Constant,      ///< the number
    Counter,       ///< of the samples
    Spare,         ///< an address at which a load or a store does no harm
    Slot,          ///< what the slot of that number holds when the sample begins
    LaneAddresses, ///< of the first vector of the data block

    // What treats all lanes alike
    Add, Subtract, Multiply, Divide, Reciprocal, SquareRoot, Maximum, Minimum, Round, ToInt, FromInt,
    Compare, ///< by the predicate of that number
    Quiet,   ///< a, as it comes back from the x87: a signalling NaN is quiet. b is minus zero
    And, AndNot, Or, Xor, AddInt, SubtractInt, EqualInt, GreaterInt, ShiftLeft, ShiftRight,
    Select, ///< b where the mask c is set, else a
    Divert, ///< the same, for an address: a is a harmless one
    Copy,
    Expect, ///< a, which is nearly always b. The processor goes on with b, and needn't wait for a

    // Between the lanes, as the number says
    Permute, Blend,

    // Doubles come two to a vector, so four lanes take two nodes: half 0 and half 1
    Widen, WidenInt,     ///< the half of that number
    Narrow, NarrowToInt, ///< both halves
    AddDouble, SubtractDouble, MultiplyDouble, RoundDouble,
    X87ToFloat, X87ToDouble, ///< the X87Function of that number

    // At computed addresses: a plus the number
    Gather,
    LookUp,     ///< the same at four times a
    LoadVector, ///< at the address in lane 0
    Scatter,    ///< stores b

    Output, ///< hands a to the output of that number

    // The steps that the order adds
    Carry,  ///< a is what the Slot node of that number holds in the next sample
    Preset, ///< a is what the Merge node of that number yields if it is skipped
    Skip,   ///< to the next Rejoin, unless a process has the mask a set
    Merge,  ///< a Select that may be skipped; it lies where the node of that number does
    Rejoin,
    Repeat, ///< on to the next sample; but if a isn't zero, from the very start
};
// clang-format on

bool TreatsLanesAlike(Op op);
/// It answers a number, and a quiet one if that is none.
bool IsArithmetic(Op op);

/// What only the x87 can do, to a in st(0) and b in st(1).
enum class X87Function : uint8_t { Product, Remainder, Scale, Log2, Log10, Exp2MinusOne, Sine, Cosine };

struct Node {
    Op op;
    Value a = kNoValue, b = kNoValue, c = kNoValue;
    int32_t number = 0;

    uint8_t lanes = 0;      ///< a bit for each lane that is wanted, where the others can be spared
    bool isUniform = false; ///< all four lanes are equal

    std::array<Value, 3> Operands() const { return {a, b, c}; }
};

/// Four bytes: one lane of a node.
struct Scalar {
    Value value = kNoValue;
    int lane = 0;

    bool operator==(const Scalar&) const = default;
};

/// Sixteen bytes, as a register or a slot holds them.
using Vector = std::array<Scalar, kLaneCount>;

constexpr Vector LanesOf(Value value)
{
    return {{{value, 0}, {value, 1}, {value, 2}, {value, 3}}};
}

enum class Space : uint8_t { Block, Outside };

/// A vector in memory whose address is known. The loop works on a copy of it.
struct Slot {
    Space space;
    int32_t address;
    Value before;
    Value after = kNoValue; ///< none, unless the code writes it
    uint8_t usedLanes = 0, writtenLanes = 0;
};

/// What a forward jump leaps over. It is computed like all else, and ends with a Select for everything that it has
/// changed. So to skip it saves time, and has no other effect.
struct Region {
    /// With fewer a region costs less than the jump around it.
    static constexpr int kFewestNodes = 8;

    Value mask;
    Value begin, selects, end;
};

class Graph {
public:
    Node& operator[](Value value) { return m_nodes[value]; }
    const Node& operator[](Value value) const { return m_nodes[value]; }
    Value Size() const { return m_nodes.size(); }

    Value Append(const Node& node);
    /// The same, unless there is such a node.
    Value Make(Op op, Value a = kNoValue, Value b = kNoValue, Value c = kNoValue, int32_t number = 0);
    Value MakeWith(int32_t number, Op op, Value a = kNoValue, Value b = kNoValue)
    {
        return Make(op, a, b, kNoValue, number);
    }
    Value Constant(int32_t bits) { return MakeWith(bits, Op::Constant); }

    /// The scalar in all four lanes.
    Value Spread(Scalar scalar);
    /// Moves one of them into the lane of the other, if it isn't there.
    void Align(Scalar& a, Scalar& b);
    Scalar Combine(Op op, Scalar a, Scalar b);
    /// The four scalars in one node.
    Value Join(const Vector& vector);

    std::vector<Slot> slots;
    std::vector<Region> regions; ///< the outermost, in order

private:
    Value& EntryFor(const Node& node);
    void GrowTable();

    std::vector<Node> m_nodes;
    std::vector<Value> m_table; ///< what Make has made, by hash
};

} // namespace backend
