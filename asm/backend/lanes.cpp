#include "asm/backend/lanes.h"

#include <numeric>

namespace backend {

namespace {

constexpr uint8_t kFirst = 0b0001, kHighHalf = 0b1100, kAll = 0b1111;

uint8_t SourcesOf(int permutation, uint8_t wanted)
{
    uint8_t sources = 0;
    for (int lane = 0; lane < kLaneCount; ++lane)
        if (wanted >> lane & 1)
            sources |= 1 << (permutation >> 2 * lane & 3);
    return sources;
}

bool KeepsPlaces(int permutation, uint8_t wanted)
{
    for (int lane = 0; lane < kLaneCount; ++lane)
        if (wanted >> lane & 1 && (permutation >> 2 * lane & 3) != lane)
            return false;
    return true;
}

} // namespace

void SpareLanes(Graph& graph, const Section& section)
{
    std::vector<uint8_t> wanted(graph.Size()); // a bit for each lane that later nodes read
    std::vector<Value> standIns(graph.Size()); // the node that takes the place of this one, or itself
    std::iota(standIns.begin(), standIns.end(), 0);
    const auto want = [&](uint8_t lanes, auto... values) {
        ((values == kNoValue ? lanes : wanted[values] |= lanes), ...);
    };

    for (const Slot& slot : graph.slots)
        want(slot.usedLanes, slot.after);
    want(kAll, graph.change);
    for (const Region& region : graph.regions) // whether to skip it is asked of all lanes
        if (region.end - region.begin >= Region::kFewestNodes)
            want(kAll, region.mask);

    // Operands stand before the nodes that read them, so backwards all readers of a node have had their turn.
    for (Value value = graph.Size() - 1; value >= 0; --value) {
        Node& node = graph[value];
        const uint8_t lanes = wanted[value];
        if (node.op == Op::Output) {
            want(section.IsVoices() ? kAll : kFirst, node.a);
        } else if (node.op == Op::Scatter) {
            want(node.lanes, node.a, node.b);
        } else if (lanes == 0) {
            continue;
        } else if (node.op == Op::Permute) {
            want(SourcesOf(node.number, lanes), node.a);
            if (KeepsPlaces(node.number, lanes))
                standIns[value] = node.a;
        } else if (node.op == Op::Blend) {
            want(lanes & ~node.number, node.a);
            want(lanes & node.number, node.b);
            if (!(lanes & node.number))
                standIns[value] = node.a;
            else if (!(lanes & ~node.number))
                standIns[value] = node.b;
        } else if (node.op == Op::Gather) {
            node.lanes = lanes;
            if (const Node& address = graph[node.a];
                node.number > 0 && address.op == Op::ShiftLeft && address.number == 2)
                node = {.op = Op::LookUp, .a = address.a, .number = node.number, .lanes = lanes};
            want(lanes, node.a);
        } else if (const Lanes own = TraitsOf(node.op).lanes;
                   own == Lanes::Arithmetic || (own == Lanes::Alike && node.op != Op::Expect)) {
            want(lanes, node.a, node.b, node.c);
        } else {
            if ((node.op == Op::Narrow || node.op == Op::NarrowToInt) && !(lanes & kHighHalf))
                node.b = node.a;
            want(kAll, node.a, node.b, node.c);
        }
    }

    const auto resolve = [&](Value& value) { value = value == kNoValue ? kNoValue : standIns[value]; };
    for (Value value = 0; value < graph.Size(); ++value) {
        Node& node = graph[value];
        for (Value* operand : {&node.a, &node.b, &node.c})
            resolve(*operand);
        resolve(standIns[value]);
    }
    for (Slot& slot : graph.slots)
        resolve(slot.after);
    resolve(graph.change);
}

} // namespace backend
