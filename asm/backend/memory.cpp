/*
 * Turns the loads and stores of one sample into graph nodes or plain bookkeeping. Constant
 * addresses go through Cell, which finds or creates a slot and works on its remembered lanes.
 * Computed ones go through AccessNode and append gathers, scatters or vector loads, which later
 * lanes may join through the open list. Conditions nest between BeginCondition and EndCondition,
 * and Finish comes last, since it moves the accesses out.
 */
#include "asm/backend/memory.h"

#include "asm/backend/denormals.h"
#include "asm/backend/refusal.h"

#include <algorithm>

namespace backend {

// Constant addresses

Scalar& LiftedMemory::Cell(Place place, bool isStore)
{
    RefuseIf(place.address.constant % kLaneBytes != 0, "names an address between two lanes");
    // Rounds down for negative addresses too: with 16-byte vectors, -4 gives address -16 and lane
    // 3.
    const int32_t address = place.address.constant & -kVectorBytes;
    const int lane = (place.address.constant - address) / kLaneBytes;

    // The address is a multiple of kVectorBytes, so the space fits in the gap below the next one.
    // Keys stay distinct only while the number of a space is less than kVectorBytes.
    const int64_t key = int64_t{address} + static_cast<int>(place.space);
    const auto [entry, isNew] = m_slotNumbers.try_emplace(key, m_contents.size());
    const int number = entry->second;
    if (isNew) {
        // The number indexes both the graph's slots and m_contents, so the two must grow together.
        m_graph.slots.push_back({place.space, address, m_graph.Append({.op = Op::Slot, .number = number})});
        m_contents.push_back(LanesOf(m_graph.slots.back().before));
    }

    m_graph.slots[number].usedLanes |= 1 << lane;
    if (isStore) {
        m_graph.slots[number].writtenLanes |= 1 << lane;
        // Runs before the caller overwrites the cell, and try_emplace keeps the first entry, so
        // each open condition remembers what the slot held before its own first store.
        for (Condition& condition : m_conditions)
            condition.before.try_emplace(number, m_contents[number]);
    }
    // The reference lasts only until another slot is added, which may move m_contents.
    return m_contents[number][lane];
}

// Computed addresses

/// Not yet in the graph.
Node LiftedMemory::AccessNode(Op op, Place place)
{
    auto [address, lane] = place.address.variable;
    int32_t displacement = place.address.constant;
    if (place.space == Space::Block) { // so that the lanes of one element have the same displacement
        address = m_graph.Make(Op::AddInt, address, m_graph.Make(Op::LaneAddresses));
        displacement -= lane * kLaneBytes;
    }
    if (Mask() != kNoValue) { // where the code would not have come, its address may be anything
        // The access adds the displacement again, so taking it off here makes a diverted lane land
        // on the spare place itself.
        const Value spare = m_graph.Make(Op::SubtractInt, m_graph.Make(Op::Spare), m_graph.Constant(displacement));
        address = m_graph.Make(Op::Divert, spare, address, Mask());
    }
    return {.op = op, .a = address, .number = displacement, .lanes = static_cast<uint8_t>(1 << lane)};
}

Scalar LiftedMemory::Load(Place place)
{
    if (place.address.IsConstant()) {
        const Scalar cell = Cell(place, false);
        // What lies outside belongs to no lane, and will meet all four.
        return place.space == Space::Outside ? Scalar{m_graph.Spread(cell)} : cell;
    }

    const Node gather = AccessNode(Op::Gather, place);
    // A store after this load must not join a scatter before it, or the load would see the new
    // value too early.
    std::erase_if(m_open, [&](Value open) { return m_graph[open].op == Op::Scatter; });
    auto same = std::ranges::find_if(
        m_open, [&](Value open) { return m_graph[open].a == gather.a && m_graph[open].number == gather.number; });
    if (same == m_open.end())
        same = m_open.insert(m_open.begin(), m_graph.Append(gather));
    m_accesses.push_back({place, kLaneBytes, *same});
    const Scalar loaded{*same, place.address.variable.lane};

    constexpr size_t kMostOpen = 16;
    // New gathers go in at the front, so this drops the oldest.
    m_open.resize(std::min(m_open.size(), kMostOpen));
    return loaded;
}

void LiftedMemory::Store(Place place, Scalar scalar)
{
    RefuseIf(scalar.value == kNoValue, "reads a register that it hasn't set");
    if (place.address.IsConstant()) {
        Cell(place, true) = scalar;
        return;
    }

    m_graph.Align(place.address.variable, scalar);
    // Stores to lanes 0 and 1 of the same vector turn the mask 1 into 3; lane 0 after lane 1 needs
    // a new scatter. That replaces the open list, so no later load reuses a gather from before the
    // store.
    Node scatter = AccessNode(Op::Scatter, place);
    scatter.b = WithoutDenormals(m_graph, scalar.value);
    // A scatter stores from the lowest lane up, so a higher one can join it.
    if (Node* open = m_open.empty() ? nullptr : &m_graph[m_open.front()];
        open && open->Operands() == scatter.Operands() && open->number == scatter.number && open->lanes < scatter.lanes)
        open->lanes |= scatter.lanes;
    else
        m_open = {m_graph.Append(scatter)};
    m_accesses.push_back({place, kLaneBytes, m_open.front()});
}

// Vectors

Vector LiftedMemory::LoadVector(Place place)
{
    if (!place.address.IsConstant()) {
        place.address.variable = {m_graph.Spread(place.address.variable)};
        m_open.clear();
        m_accesses.push_back({place, kVectorBytes, m_graph.Append(AccessNode(Op::LoadVector, place))});
        return LanesOf(m_accesses.back().node);
    }
    // Lane by lane, because the address needn't be a multiple of the vector size: address 8 takes
    // lanes 2 and 3 of one slot, then 0 and 1 of the next.
    Vector vector;
    for (int lane = 0; lane < kLaneCount; ++lane)
        vector[lane] = Cell(place + lane * kLaneBytes, false);
    return vector;
}

void LiftedMemory::StoreVector(Place place, const Vector& vector)
{
    // Scatters join only if their operands are equal, so the lanes must come from one value, and
    // in rising order.
    const Value whole = m_graph.Join(vector);
    if (!place.address.IsConstant())
        place.address.variable = {m_graph.Spread(place.address.variable)};
    for (int lane = 0; lane < kLaneCount; ++lane)
        Store(place + lane * kLaneBytes, {whole, lane});
}

// Conditions

void LiftedMemory::BeginCondition(Value mask)
{
    m_open.clear();
    // Mask() answers the innermost mask alone, so a nested one must already include those around
    // it.
    m_conditions.push_back({mask});
}

LiftedMemory::Contents LiftedMemory::EndCondition()
{
    m_open.clear();
    Contents before = std::move(m_conditions.back().before);
    m_conditions.pop_back();
    return before;
}

std::vector<Access> LiftedMemory::Finish() &&
{
    // Slots that were only read get no new value here.
    for (size_t number = 0; number < m_contents.size(); ++number)
        if (m_graph.slots[number].writtenLanes)
            m_graph.slots[number].after = m_graph.Join(m_contents[number]);
    return std::move(m_accesses);
}

} // namespace backend
