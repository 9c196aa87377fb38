// Starts at the components without consumers and works backwards. Each component stands just left of all that it feeds,
// once those have their places, on the free row that costs least: off level with them is a little, and a link that runs
// under a body is more.
#include "model/contents/auto_layout.h"

#include "model/module/module.h"
#include "model/module/ports.h"
#include "model/wiring/link.h"

#include <climits>
#include <map>
#include <set>

namespace {

constexpr int kMargin = 3, kLastSquare = 255;
constexpr int kLabelHeight = 2;
/// Between columns: room for links that turn there, or at least for their arrow heads.
constexpr int kGaps[] = {6, 4};
/// So tall a band of the layout grows before the next begins beside it: a window's height, if the grid is wide enough.
constexpr int kBandHeights[] = {80, 120, 170, 220};
constexpr int kCostOfRising = 2, kCostOfCovering = 7;

struct Line {
    Point from, to;

    bool RunsUnder(const Rect& box) const
    {
        const int left = std::max(from.x + 2, box.x), right = std::min(to.x - 2, box.Right());
        if (left >= right)
            return false;
        const auto rowAt = [&](int x) { return from.y + float(to.y - from.y) * (x - from.x) / (to.x - from.x); };
        return std::max(rowAt(left), rowAt(right)) >= box.y && std::min(rowAt(left), rowAt(right)) <= box.Bottom();
    }
};

/// The room that it takes, from its position.
Rect BoxOf(const CInst& inst)
{
    const Rect body = inst.GetRect(1).Moved(-inst.GetPos());
    const int label = inst.GetLabel().empty() ? 0 : kLabelHeight;
    return {body.x, body.y - label, body.width, body.height + label + 1};
}

LinkList LinksOf(const auto& connectors)
{
    LinkList links;
    for (const auto& connector : connectors)
        links.insert(links.end(), connector->Links().begin(), connector->Links().end());
    return links;
}

class Layout {
public:
    Layout(const InstList& insts, int top, int bandHeight, int gap)
        : m_waiting(insts.begin(), insts.end()), m_gap(gap), m_top(top)
    {
        InstList starts = insts;
        std::ranges::stable_sort(starts, {}, [&](CInst* inst) { return Rank(*inst); });
        for (CInst* inst : starts)
            ColumnOf(*inst);
        for (CInst* inst : starts) {
            if (!m_waiting.contains(inst))
                continue;
            if (Bounds(m_band).height > bandHeight)
                EndBand();
            const int left = LeftOf(*inst);
            const auto inItsWay = [&](CInst* other) { return BoxAt(*other).Right() > left; };
            InstList above;
            std::ranges::copy_if(m_band, std::back_inserter(above), inItsWay);
            Place(*inst, above.empty() ? 0 : Bounds(above).Bottom() + 1 - BoxOf(*inst).y);
        }
        EndBand();
        KeepOrder(insts.front()->GetParent()->InPorts());
        KeepOrder(insts.front()->GetParent()->OutPorts());
    }

    const std::map<CInst*, Point>& Places() const { return m_places; }

private:
    /// What stands alone, such as a remark, comes first; then what has no consumers, ports before others; then loops.
    static int Rank(const CInst& inst)
    {
        if (!LinksOf(inst.Outputs()).empty())
            return 3;
        return LinksOf(inst.Inputs()).empty() ? 0 : dynamic_cast<const CInstAllOut*>(&inst) ? 1 : 2;
    }

    /// Counted from the right edge of the layout, so negative.
    int ColumnOf(CInst& inst)
    {
        if (const auto known = m_columns.find(&inst); known != m_columns.end())
            return known->second;
        m_columns[&inst] = 0; // for a loop that comes back here
        int right = 0;
        for (const CLink* link : LinksOf(inst.Outputs()))
            if (CInst& consumer = link->End().GetOwner(); m_waiting.contains(&consumer))
                right = std::min(right, ColumnOf(consumer) + BoxOf(consumer).x - m_gap);
        return m_columns[&inst] = right - BoxOf(inst).Right();
    }

    /// With its sources that have no other consumer, so that they come to stand level with it.
    int LeftOf(CInst& inst)
    {
        int left = ColumnOf(inst);
        for (const CLink* link : LinksOf(inst.Inputs()))
            if (CInst& source = link->Start().GetOwner(); LinksOf(source.Outputs()).size() == 1)
                left = std::min(left, ColumnOf(source));
        return left;
    }

    Rect BoxAt(CInst& inst) const { return BoxOf(inst).Moved(m_places.at(&inst)); }

    Rect Bounds(const InstList& insts) const
    {
        Rect bounds = insts.empty() ? Rect{} : BoxAt(*insts.front());
        for (CInst* inst : insts)
            bounds = bounds.United(BoxAt(*inst));
        return bounds;
    }

    /// Its links to those of the band, if it stood there.
    std::vector<Line> LinesOf(CInst& inst, Point at) const
    {
        std::vector<Line> lines;
        for (const CLink* link : LinksOf(inst.Outputs()))
            if (CInst& consumer = link->End().GetOwner(); std::ranges::count(m_band, &consumer) > 0)
                lines.push_back(
                    {at + link->Start().GetPinOffset(), m_places.at(&consumer) + link->End().GetPinOffset()});
        return lines;
    }

    /// How many links would run under a body; nothing where the place is taken.
    std::optional<int> CountCovered(CInst& inst, Point at) const
    {
        const Rect box = BoxOf(inst).Moved(at);
        if (std::ranges::any_of(m_boxes, [&](const Rect& other) { return !box.Intersected(other).IsEmpty(); }))
            return {};
        int covered = std::ranges::count_if(m_lines, [&](const Line& line) { return line.RunsUnder(box); });
        for (const Line& line : LinesOf(inst, at))
            covered += std::ranges::count_if(m_boxes, [&](const Rect& other) { return line.RunsUnder(other); });
        return covered;
    }

    void Place(CInst& inst, int level)
    {
        Point best;
        for (int least = INT_MAX, distance = 0; distance < least; ++distance) {
            for (const int step : {distance, -distance}) {
                const Point at{ColumnOf(inst), level + step};
                const std::optional<int> covered = CountCovered(inst, at);
                const int cost = std::max(step, -step * kCostOfRising) + covered.value_or(0) * kCostOfCovering;
                if (covered && cost < least)
                    std::tie(least, best) = std::pair(cost, at);
            }
        }
        std::ranges::copy(LinesOf(inst, best), std::back_inserter(m_lines));
        m_places[&inst] = best;
        m_waiting.erase(&inst);
        m_band.push_back(&inst);
        m_boxes.push_back(BoxAt(inst));

        for (const CLink* link : LinksOf(inst.Inputs()))
            if (CInst& source = link->Start().GetOwner(); m_waiting.contains(&source) && !FeedsWaiting(source))
                Place(source, LevelOf(source));
    }

    bool FeedsWaiting(CInst& source) const
    {
        return std::ranges::any_of(LinksOf(source.Outputs()),
                                   [&](const CLink* link) { return m_waiting.contains(&link->End().GetOwner()); });
    }

    /// Where its links to the band would run level, on average.
    int LevelOf(CInst& source) const
    {
        const std::vector<Line> lines = LinesOf(source, {});
        int sum = 0;
        for (const Line& line : lines)
            sum += line.to.y - line.from.y;
        return sum / int(lines.size());
    }

    /// Moves the band to its place on the grid.
    void EndBand()
    {
        // What also feeds a later band, or itself, stands in this one.
        for (size_t placed = 0; placed < m_band.size(); ++placed)
            for (const CLink* link : LinksOf(m_band[placed]->Inputs()))
                if (CInst& source = link->Start().GetOwner(); m_waiting.contains(&source))
                    Place(source, LevelOf(source));
        const Rect bounds = Bounds(m_band);
        for (CInst* inst : std::exchange(m_band, {}))
            m_places[inst] = m_places[inst] - bounds.TopLeft() + Point{m_left, m_top};
        m_left += bounds.width + 2 * m_gap;
        m_boxes.clear();
        m_lines.clear();
    }

    /// A module's connectors stand in the order of their ports' rows.
    void KeepOrder(const auto& ports)
    {
        int lastRow = -1;
        for (CInst* port : ports) {
            if (!m_places.contains(port))
                continue;
            const auto overlaps = [&](const auto& other) {
                return other.first != port && !BoxAt(*port).Intersected(BoxAt(*other.first)).IsEmpty();
            };
            while (m_places[port].y <= lastRow || std::ranges::any_of(m_places, overlaps))
                ++m_places[port].y;
            lastRow = m_places[port].y;
        }
    }

    std::set<CInst*> m_waiting;
    std::map<CInst*, int> m_columns;
    std::map<CInst*, Point> m_places;
    const int m_gap;
    int m_left = kMargin, m_top;

    // The band that is being filled.
    InstList m_band;
    std::vector<Rect> m_boxes;
    std::vector<Line> m_lines;
};

} // namespace

void LayOut(const InstList& insts)
{
    if (insts.empty())
        return;
    int top = 0;
    for (const auto& inst : insts.front()->GetParent()->Insts())
        if (std::ranges::count(insts, inst.get()) == 0)
            top = std::max(top, inst->GetRect(1).Bottom());

    const auto isOnGrid = [](const auto& place) { return std::max(place.second.x, place.second.y) <= kLastSquare; };
    for (const int gap : kGaps) {
        for (const int bandHeight : kBandHeights) {
            const Layout layout(insts, top + kMargin, bandHeight, gap);
            if (!std::ranges::all_of(layout.Places(), isOnGrid))
                continue;
            for (const auto& [inst, at] : layout.Places())
                inst->SetPos(at);
            return;
        }
    }
}
