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
            for (const Space space : {Space::Block, Space::Outside})
                CheckAccesses(space, accesses);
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
                         std::ranges::binary_search(controls, slot.address),
                     "writes to a control"); // to write it back would undo a turn of the knob
        }
    }

    void CheckAccesses(Space space, std::span<const Access> accesses)
    {
        const Words used(m_graph, space, &Slot::usedLanes), written(m_graph, space, &Slot::writtenLanes);
        for (const auto& [place, bytes, node] : accesses) {
            if (place.space != space)
                continue;
            const bool isStore = m_graph[node].op == Op::Scatter;
            const auto [variable, constant] = place.address;
            const Extent extent = IsLedByCell(variable.value)
                                      ? kPointedTo
                                      : Bounds(variable.value) + Extent{constant, int64_t{constant} + bytes - 1};
            Check(space, extent, isStore);
            RefuseIf((isStore ? used : written).Meet(extent), "reaches a variable by a computed address");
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
            if (slot.space != Space::Block || slot.writtenLanes || std::ranges::count(m_section.controls, slot.address))
                return std::nullopt;
            std::array<int32_t, kLaneCount> lanes;
            std::memcpy(&lanes, &m_section.block[slot.address], sizeof lanes);
            if (std::ranges::count(lanes, lanes[0]) != kLaneCount)
                return std::nullopt;
            m_reach.premises.push_back({slot.address, lanes[0]});
            node = {.op = Op::Constant, .number = lanes[0]};
        }
        return node.op == Op::Constant ? std::optional(node.number) : std::nullopt;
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
