/*
 * Works out reading order and neighbours from the components' rectangles alone. Nothing is cached:
 * each call collects and sorts afresh, so the results follow every move. The search to the right
 * also serves the search below, by way of swapped axes.
 */
#include "model/contents/arrangement.h"

#include "model/module/module.h"

namespace {

Rect RectOf(const CInst* inst)
{
    return inst->GetRect(1);
}

/// Mirrored at the diagonal, so that what was below is to the right.
Rect TransposedRectOf(const CInst* inst)
{
    const Rect rect = RectOf(inst);
    return {rect.y, rect.x, rect.height, rect.width};
}

/// Two boxes stand in one column when they share more than three quarters of their mean width.
bool IsAboveInColumn(const Rect& box, const Rect& other)
{
    // The factor 0.375 is three quarters of a half, as the sum is twice the mean. Widths 8 and 12
    // must share more than 7.5 squares.
    const int shared = box.Intersected(other).width;
    return shared > 0.375 * (box.width + other.width) && box.y < other.y;
}

CInst* Step(const InstList& order, const CInst* from, int step)
{
    if (!from)
        return order.empty() ? nullptr : order.front();
    const auto found = std::ranges::find(order, from);
    if (found == order.end())
        return nullptr;
    // Adding the size keeps the sum from going negative before the unsigned remainder: one step
    // back from the first of five gives (0 + 5 - 1) % 5 = 4, the last.
    return order[(found - order.begin() + std::ssize(order) + step) % order.size()];
}

InstList CollectNeighbours(const CInst& inst, int distance, Rect (*rectOf)(const CInst*))
{
    const Rect own = rectOf(&inst);
    InstList found;
    for (const auto& other : inst.GetParent()->Insts()) {
        const Rect rect = rectOf(other.get());
        const int gap = rect.x - own.Right();
        // A gap of 0 counts, a gap equal to the distance doesn't. Boxes whose edges merely touch
        // in the other direction count as level.
        if (other.get() != &inst && gap >= 0 && gap < distance && rect.Bottom() >= own.y && own.Bottom() >= rect.y)
            found.push_back(other.get());
    }
    // Equal gaps are settled by how far the tops lie apart.
    std::ranges::stable_sort(found, {}, [&](const CInst* other) {
        const Rect rect = rectOf(other);
        return std::pair(rect.x, std::abs(rect.y - own.y));
    });
    return found;
}

} // namespace

Point GetExtent(const CInstCustom& module)
{
    Rect all;
    for (const auto& child : module.Insts())
        all = all.United(RectOf(child.get()));
    return all.BottomRight();
}

InstList SortByPosition(const CInstCustom& module, Among among)
{
    InstList fromLeft;
    for (const auto& child : module.Insts())
        if (among == Among::All || child->PropIsMultiLine())
            fromLeft.push_back(child.get());
    std::ranges::stable_sort(fromLeft, {}, [](const CInst* inst) { return RectOf(inst).x; });

    InstList order;
    // Each goes in front of the first placed one that it stands above in a column, or else at the
    // end. With width 10, one at (1, 0) comes after one at (0, 10) from the left, but shares 9
    // squares with it and so is put before it.
    for (CInst* inst : fromLeft) {
        const auto isBelow = [&](const CInst* placed) { return IsAboveInColumn(RectOf(inst), RectOf(placed)); };
        order.insert(std::ranges::find_if(order, isBelow), inst);
    }
    return order;
}

CInst* GetNextByPosition(const CInstCustom& module, const CInst* inst, Among among)
{
    return Step(SortByPosition(module, among), inst, +1);
}

CInst* GetPrevByPosition(const CInstCustom& module, const CInst* inst, Among among)
{
    return Step(SortByPosition(module, among), inst, -1);
}

InstList CollectRightNeighbours(const CInst& inst, int distance)
{
    return CollectNeighbours(inst, distance, RectOf);
}

InstList CollectBelowNeighbours(const CInst& inst, int distance)
{
    return CollectNeighbours(inst, distance, TransposedRectOf);
}
