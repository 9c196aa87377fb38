#include "asm/backend/reach.h"

#include "asm/backend/refusal.h"
#include "platform/memory/low_memory.h"

#include <bit>
#include <cmath>
#include <cstring>

namespace backend {

namespace {

/// How far back from an address its bounds are sought.
constexpr int kDeepest = 10;

/// The four-byte words of the slots in one space, by rising address.
class Words {
public:
    Words(const Graph& graph, Space space, uint8_t Slot::*lanes)
    {
        for (const Slot& slot : graph.slots)
            for (int lane = 0; lane < kLaneCount; ++lane)
                if (const int64_t first = slot.address + lane * kLaneBytes;
                    slot.space == space && slot.*lanes >> lane & 1)
                    m_words.push_back({first, first + kLaneBytes - 1});
        std::ranges::sort(m_words, {}, &Extent::first);
    }

    std::span<const Extent> All() const { return m_words; }

    bool Meet(Extent extent) const
    {
        const auto next = std::ranges::lower_bound(m_words, extent.first, {}, &Extent::last);
        return next != m_words.end() && next->Overlaps(extent);
    }

private:
    std::vector<Extent> m_words;
};

class Prover {
public:
    Prover(Graph& graph, const Section& section) : m_graph(graph), m_section(section) {}

    Reach Run(std::span<const Access> accesses) &&
    {
        CheckSlots();
        if (!accesses.empty())
            CheckAccesses(accesses);
        return std::move(m_reach);
    }

private:
    void CheckSlots()
    {
        std::vector<int32_t> controls = m_section.controls;
        std::ranges::sort(controls);
        for (const Slot& slot : m_graph.slots) {
            Check(slot.space, {slot.address, int64_t{slot.address} + kVectorBytes - 1}, slot.writtenLanes);
            RefuseIf(slot.space == Space::Block && slot.writtenLanes &&
                         (std::ranges::binary_search(controls, slot.address) || slot.address == m_section.firstSample),
                     "writes to a control"); // to write it back would undo a turn of the knob
        }
    }

    void CheckAccesses(std::span<const Access> accesses)
    {
        const Words used[] = {{m_graph, Space::Block, &Slot::usedLanes}, {m_graph, Space::Outside, &Slot::usedLanes}};
        const Words written[] = {{m_graph, Space::Block, &Slot::writtenLanes},
                                 {m_graph, Space::Outside, &Slot::writtenLanes}};
        for (const auto& [place, bytes, node] : accesses) {
            const bool isStore = m_graph[node].op == Op::Scatter;
            const auto [variable, constant] = place.address;
            const std::optional<Extent> target = place.space == Space::Outside ? TargetInBlock(variable) : std::nullopt;
            const Space space = target ? Space::Block : place.space;
            const Extent start = target ? *target : IsLedByCell(variable.value) ? kPointedTo : Bounds(variable.value);
            const Extent extent = start + Extent{constant, int64_t{constant} + bytes - 1};
            Check(space, extent, isStore);
            RefuseIf((isStore ? used : written)[static_cast<int>(space)].Meet(extent),
                     "reaches a variable by a computed address");
            if (!isStore && extent != kPointedTo) // it can do no harm, whatever the condition
                m_graph[node].a = Undiverted(m_graph[node].a);
        }
    }

    void Check(Space space, Extent extent, bool isStore)
    {
        const int64_t size = m_section.block.size(), block = reinterpret_cast<intptr_t>(m_section.block.data());
        if (space == Space::Block)
            return RefuseIf(!Extent{0, size - 1}.Holds(extent), "may reach outside its block");

        RefuseIf(extent != kPointedTo && !IsLowMemory(extent.first, extent.last), "may reach anywhere");
        RefuseIf(extent.Overlaps({block, block + size - 1}), "reaches its block by an address");
        std::vector<Extent>& extents = isStore ? m_reach.outsideWrites : m_reach.outsideReads;
        if (extents.empty() || extents.back() != extent)
            extents.push_back(extent);
    }

    Value Undiverted(Value address) const { return m_graph[address].op == Op::Divert ? m_graph[address].b : address; }

    /// Whether the address comes from a cell outside, whose owner answers for it: as a pointer that is at most added
    /// to, or as the position in a buffer.
    bool IsLedByCell(Value value, int depth = 0) const
    {
        const Node& node = m_graph[value];
        const auto is = [&](Value operand) { return depth < kDeepest && IsLedByCell(operand, depth + 1); };
        switch (node.op) {
        case Op::Slot: return m_graph.slots[node.number].space == Space::Outside;
        case Op::Gather: return is(Undiverted(node.a)); // out of a table of them
        case Op::Permute:
        case Op::Quiet:
        case Op::ShiftLeft: return is(node.a);
        case Op::AddInt: return is(node.a) || is(node.b);
        default: return false;
        }
    }

    /// Where the address in that lane leads in the block, if it is that of an index behind a pointer.
    std::optional<Extent> TargetInBlock(Scalar address, int depth = 0)
    {
        const auto [value, lane] = address;
        const Node& node = m_graph[value];
        const auto from = [&](Value pointer, int itsLane) {
            return depth < kDeepest ? TargetInBlock({pointer, itsLane}, depth + 1) : std::nullopt;
        };
        switch (node.op) {
        case Op::Slot: return AssumePointer(m_graph.slots[node.number], lane);
        case Op::Permute: return from(node.a, node.number >> 2 * lane & 3);
        case Op::AddInt:
            if (const std::optional<Extent> target = from(node.a, lane))
                return *target + Bounds(node.b);
            if (const std::optional<Extent> target = from(node.b, lane))
                return *target + Bounds(node.a);
            return std::nullopt;
        default: return std::nullopt;
        }
    }

    std::optional<Extent> AssumePointer(const Slot& slot, int lane)
    {
        if (!IsFixed(slot))
            return std::nullopt;
        const int32_t offset = slot.address + lane * kLaneBytes;
        const int64_t target = LanesAt(slot)[lane] - reinterpret_cast<intptr_t>(m_section.block.data());
        if (!Extent{0, std::ssize(m_section.block) - 1}.Holds({target, target}))
            return std::nullopt;
        m_reach.pointers.push_back({offset, static_cast<int32_t>(target)});
        return Extent{target, target};
    }

    /// Of all its lanes, as integers.
    Extent Bounds(Value value, int depth = 0)
    {
        if (const std::optional<int32_t> bits = Assume(value))
            return {*bits, *bits};
        const Node& node = m_graph[value];
        const auto of = [&](Value operand) { return depth < kDeepest ? Bounds(operand, depth + 1) : kAnywhere; };
        switch (node.op) {
        case Op::And: return MaskedBy(of(node.b));
        case Op::AddInt: return of(node.a) + of(node.b);
        case Op::ShiftLeft: return of(node.a) << node.number;
        case Op::ShiftRight: return {0, UINT32_MAX >> node.number};
        case Op::Permute: return of(node.a);
        case Op::ToInt: return ClampBounds(m_graph[node.a]);
        default: return kAnywhere;
        }
    }

    /// Both instructions answer their second operand when the first is NaN, so a clamp holds for that too.
    Extent ClampBounds(const Node& outer)
    {
        if (outer.op != Op::Minimum && outer.op != Op::Maximum)
            return kAnywhere;
        const Node& inner = m_graph[outer.a];
        if (inner.op != (outer.op == Op::Minimum ? Op::Maximum : Op::Minimum))
            return kAnywhere;

        const auto limitOf = [&](const Node& node) {
            const std::optional<int32_t> bits = Assume(node.b);
            return bits ? std::nearbyint(std::bit_cast<float>(*bits)) : NAN;
        };
        const float one = limitOf(inner), other = limitOf(outer);
        if (!(std::abs(one) + std::abs(other) < 0x1p30f))
            return kAnywhere;
        return {static_cast<int64_t>(std::min(one, other)), static_cast<int64_t>(std::max(one, other))};
    }

    /// The bits of a constant, or of a variable that can be taken for one.
    std::optional<int32_t> Assume(Value value)
    {
        Node& node = m_graph[value];
        if (node.op == Op::Slot) {
            const Slot& slot = m_graph.slots[node.number];
            if (!IsFixed(slot))
                return std::nullopt;
            const std::array lanes = LanesAt(slot);
            if (std::ranges::count(lanes, lanes[0]) != kLaneCount)
                return std::nullopt;
            m_reach.premises.push_back({slot.address, lanes[0]});
            node = {.op = Op::Constant, .number = lanes[0]};
        }
        return node.op == Op::Constant ? std::optional(node.number) : std::nullopt;
    }

    /// Whether neither the code nor a control writes it.
    bool IsFixed(const Slot& slot) const
    {
        return slot.space == Space::Block && !slot.writtenLanes &&
               std::ranges::count(m_section.controls, slot.address) == 0;
    }

    std::array<int32_t, kLaneCount> LanesAt(const Slot& slot) const
    {
        std::array<int32_t, kLaneCount> lanes;
        std::memcpy(&lanes, &m_section.block[slot.address], sizeof lanes);
        return lanes;
    }

    Graph& m_graph;
    const Section& m_section;
    Reach m_reach;
};

} // namespace

Reach ProveReach(Lifted& lifted, const Section& section)
{
    return Prover(lifted.graph, section).Run(lifted.accesses);
}

} // namespace backend
