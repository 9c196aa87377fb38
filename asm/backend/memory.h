#pragma once

#include "asm/backend/graph.h"

#include <map>
#include <unordered_map>

namespace backend {

/// A 32-bit number as the lifter knows it. The constant is kept apart for as long as possible: it is all there is to
/// a loop's counter, and what tells the lanes of an array from each other.
struct Integer {
    Scalar variable;
    int32_t constant = 0;

    bool IsConstant() const { return variable.value == kNoValue; }
    bool operator==(const Integer&) const = default;
};

struct Place {
    Space space;
    Integer address;

    Place operator+(int32_t bytes) const { return {space, {address.variable, address.constant + bytes}}; }
};

/// A load or store at a computed address.
struct Access {
    Place place;
    int bytes;
    Value node;
};

/// The memory as the lifter runs through one sample. At a constant address lies a slot, and what was stored there is
/// simply remembered. Only a computed address makes a load or a store; asm/backend/reach.h sees to it that the two
/// kinds never meet.
class LiftedMemory {
public:
    /// What some slots held earlier, by their numbers.
    using Contents = std::map<int, Vector>;

    explicit LiftedMemory(Graph& graph) : m_graph(graph) {}

    Scalar Load(Place place);
    void Store(Place place, Scalar scalar);
    Vector LoadVector(Place place);
    void StoreVector(Place place, const Vector& vector);

    /// From here on the code runs only in the processes that have the mask set.
    void BeginCondition(Value mask);
    /// Answers what the slots held that have changed since.
    Contents EndCondition();
    /// None where all processes run.
    Value Mask() const { return m_conditions.empty() ? kNoValue : m_conditions.back().mask; }
    Vector& ContentsOf(int slot) { return m_contents[slot]; }

    /// Tells the graph what the slots hold in the end.
    std::vector<Access> Finish() &&;

private:
    struct Condition {
        Value mask;
        Contents before;
    };

    Scalar& Cell(Place place, bool isStore);
    Node AccessNode(Op op, Place place);

    Graph& m_graph;
    std::unordered_map<int64_t, int> m_slotNumbers;
    std::vector<Vector> m_contents;
    std::vector<Condition> m_conditions;
    std::vector<Access> m_accesses;
    /// The latest gathers, or the latest scatter: the next lane may join them.
    std::vector<Value> m_open;
};

} // namespace backend
