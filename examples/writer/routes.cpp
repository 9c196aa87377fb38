// The places where a link may turn lie around the corners of all bodies, and a search finds the way through them that
// is shortest and turns least.
#include "routes.h"

#include "model/wiring/link.h"
#include "platform/drawing/segment.h"

#include <queue>

namespace {

constexpr int kLabelHeight = 2, kLanes = 3;
// In the same units as length: a turn costs as much as 6 units of way, and each link that already
// goes through it adds 30, the price of five fresh turns.
constexpr float kPriceOfTurn = 6, kPriceOfSharing = 30;

/// With its label.
RectF BoxOf(const CInst& inst)
{
    const RectF body = ToRectF(inst.GetRect(1));
    const float label = inst.GetLabel().empty() ? 0 : kLabelHeight;
    return {body.x, body.y - label, body.width, body.height + label};
}

/// What a detour keeps clear of: also the arrow heads at the sides.
RectF Widened(const RectF& box)
{
    constexpr float kBeside = 1.5f;
    return {box.x - kBeside, box.y, box.width + 2 * kBeside, box.height};
}

/// The curve swings beyond a turn by a part of the ways beside it. So each way is at most three times as long as the
/// next, or is divided.
void Bend(CLink& link, const std::vector<PointF>& bends)
{
    std::vector<PointF> course{ToPointF(link.Start().GetPos())};
    course.insert(course.end(), bends.begin(), bends.end());
    course.push_back(ToPointF(link.End().GetPos()));
    // The first pass holds each way to three times the one before it. Reversed, the same loop
    // holds it to the one after it, and the second reversal puts the course back in order.
    for (int direction = 0; direction < 2; ++direction) {
        for (size_t i = 2; i < course.size(); ++i) {
            const PointF way = course[i] - course[i - 1];
            // Ways of 2 and 30 become 2, 6, 18 and 6. The floor of 1 matters when two points
            // coincide: a longest way of 0 would insert the same point without end.
            const float longest = 3 * std::max(1.0f, Length(course[i - 1] - course[i - 2]));
            if (Length(way) > longest)
                course.insert(course.begin() + i, course[i - 1] + way * (longest / Length(way)));
        }
        std::ranges::reverse(course);
    }
    std::vector<Point> points;
    for (const PointF at : std::span(course).subspan(1, course.size() - 2))
        points.push_back({int(std::lround(at.x)), int(std::lround(at.y))});
    link.Arrange(link.GetOrders(), points);
}

struct Turn {
    PointF at;
    float price = kPriceOfTurn;
    std::optional<std::vector<int>> inSight = {}; ///< of the others, once that was asked for
};

class Router {
public:
    explicit Router(CInstCustom& module)
    {
        for (const auto& inst : module.Insts())
            m_boxes.push_back(BoxOf(*inst));
        // All boxes have to be known by now, as IsClear tests a turn against every one of them. A
        // box offers up to 3 x 2 x 2 = 12 turns.
        for (const RectF& box : m_boxes)
            for (int lane = 1; lane <= kLanes; ++lane)
                for (const float x : {box.x - 1 - lane, box.Right() + 1 + lane})
                    for (const float y : {box.y - lane, box.Bottom() + lane})
                        if (x >= 0 && y >= 0 && x <= 255 && y <= 255 && IsClear({x, y}, {x, y}))
                            m_turns.push_back({{x, y}});
    }

    void Route(CLink& link)
    {
        // It leaves to the right of its component, and comes in from the left.
        const PointF start = ToPointF(link.Start().GetPos()), end = ToPointF(link.End().GetPos());
        // The test for a straight link starts and ends short of the pins, since the bodies that
        // they belong to could otherwise count as being in the way.
        const PointF besidePin{1.5f, 0}, besideArrow{3, 0}, out = start + besideArrow, in = end - besideArrow;
        if (end.x > start.x && std::ranges::none_of(m_boxes, [&](const RectF& box) {
                return PartWithin(start + besidePin, end - besidePin, box).has_value();
            }))
            return;
        std::vector<PointF> bends = FindWay(out, in);
        if (bends.empty())
            return;
        // Also true of a way that goes back to the left: {-4, 1} is steep, and {5, 2} isn't. An
        // extra bend then makes the link leave or arrive level.
        const auto isSteep = [](PointF way) { return way.x < std::abs(way.y); };
        if (isSteep(bends.front() - out))
            bends.insert(bends.begin(), out);
        if (isSteep(in - bends.back()))
            bends.push_back(in);
        Bend(link, bends);
    }

private:
    bool IsClear(PointF from, PointF to) const
    {
        return std::ranges::none_of(m_boxes,
                                    [&](const RectF& box) { return PartWithin(from, to, Widened(box)).has_value(); });
    }

    const std::vector<int>& TurnsInSightOf(int turn)
    {
        auto& inSight = m_turns[turn].inSight;
        // Found once and kept, since the boxes stay the same while the router lives. Prices do
        // change, so they aren't part of what is kept.
        if (!inSight) {
            inSight.emplace();
            for (int other = 0; other < std::ssize(m_turns); ++other)
                if (other != turn && IsClear(m_turns[turn].at, m_turns[other].at))
                    inSight->push_back(other);
        }
        return *inSight;
    }

    std::vector<PointF> FindWay(PointF from, PointF to)
    {
        constexpr int kNone = -1;
        std::vector<std::pair<float, int>> best(m_turns.size(), {INFINITY, kNone}); // how far, and from where
        std::priority_queue<std::pair<float, int>, std::vector<std::pair<float, int>>, std::greater<>> open;
        const auto reach = [&](int turn, float far, int before) {
            if (far < best[turn].first) {
                best[turn] = {far, before};
                // This is an A* search: the queue is ordered by the cost so far plus the straight
                // distance to the goal, which is never more than what is left.
                open.emplace(far + Length(to - m_turns[turn].at), turn);
            }
        };
        for (int turn = 0; turn < std::ssize(m_turns); ++turn)
            if (IsClear(from, m_turns[turn].at))
                reach(turn, Length(m_turns[turn].at - from) + m_turns[turn].price, kNone);
        while (!open.empty()) {
            const int turn = open.top().second;
            open.pop();
            // For a turn that sees the goal the estimate is exact, so the first such turn taken
            // from the queue ends the cheapest way.
            if (IsClear(m_turns[turn].at, to)) {
                std::vector<PointF> way;
                for (int step = turn; step != kNone; step = best[step].second) {
                    way.insert(way.begin(), m_turns[step].at);
                    // Dearer for the links that follow, which spreads them over the lanes.
                    m_turns[step].price += kPriceOfSharing;
                }
                return way;
            }
            for (const int next : TurnsInSightOf(turn))
                reach(next, best[turn].first + Length(m_turns[next].at - m_turns[turn].at) + m_turns[next].price, turn);
        }
        return {};
    }

    std::vector<RectF> m_boxes;
    std::vector<Turn> m_turns;
};

} // namespace

void RouteLinks(CInstCustom& module)
{
    // One router serves the whole module, as it remembers which turns are taken. Links that
    // already have bends are left as they are, and add no price.
    Router router(module);
    for (CLink* link : module.Contents().Links())
        if (link->BendPoints().GetCount() == 0)
            router.Route(*link);
}
