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

/// operations.def says of each what it does.
enum class Op : uint8_t {
#define OPERATION(name, ...) name,
#include "asm/backend/operations.def"
#undef OPERATION
};

/// How an operation treats the four lanes. Uniform are those without operands that fill all alike, Alike those that do
/// to each lane the same. Arithmetic does so too, and what it answers is a number, or at least a quiet NaN.
enum class Lanes : uint8_t { Uniform, Own, Arithmetic, Alike, Mixed, Memory };

struct Traits {
    int cycles;
    Lanes lanes;
};
const Traits& TraitsOf(Op op);

/// What only the x87 can do, to a in st(0) and b in st(1).
enum class X87Function : uint8_t { Product, Remainder, Scale, Log2, Log10, Exp2MinusOne, Sine, Cosine };

/// It has up to three operands, and a number that means what its operation says.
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
    bool isSteady = false; ///< taken to be the same for every sample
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
    Value change = kNoValue;     ///< not zero when a steady slot has changed

private:
    Value& EntryFor(const Node& node);
    void GrowTable();

    std::vector<Node> m_nodes;
    std::vector<Value> m_table; ///< what Make has made, by hash
};

} // namespace backend
