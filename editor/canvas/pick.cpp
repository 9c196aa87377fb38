#include "editor/canvas/pick.h"

#include "model/synth.h"
#include "platform/drawing/segment.h"

namespace {

// In squares. A pin is hit only on its picture, so that the smallest bodies keep room to be picked up.
constexpr float kPinRadius = 0.9f, kHandleRadius = 0.7f, kButtonRadius = 0.8f, kBendRadius = 0.8f;
constexpr float kBesideLink = 0.6f, kArrowLength = 3;

float DistanceTo(PointF from, PointF to, PointF point)
{
    const PointF way = to - from, offset = point - from;
    const float squared = way.x * way.x + way.y * way.y;
    const float share = squared > 0 ? std::clamp((offset.x * way.x + offset.y * way.y) / squared, 0.0f, 1.0f) : 0;
    return Length(offset - way * share);
}

/// The index of the nearest stretch of a line, and how far off that is.
std::pair<int, float> NearestStretch(const std::vector<PointF>& line, PointF point)
{
    std::pair nearest(0, INFINITY);
    for (size_t i = 1; i < line.size(); ++i)
        if (const float distance = DistanceTo(line[i - 1], line[i], point); distance < nearest.second)
            nearest = {i - 1, distance};
    return nearest;
}

Pick PickInst(CInst& inst, PointF at, bool withPins)
{
    const RectF rect = ToRectF(inst.GetRect(1));
    if (!rect.Inflated(kPinRadius).Contains(at))
        return {};
    for (const PinRef& pin : withPins ? PinsOf(inst) : std::vector<PinRef>{})
        if (Length(at - ToPointF(pin.Get()->GetPos())) <= kPinRadius)
            return {Pick::Pin, &inst, pin};

    const CInstCustom* module = inst.AsModule();
    if (module && module->Panels().GetGui(PanelKind::Properties) &&
        Length(at - (rect.BottomRight() - PointF{2, 1})) <= kButtonRadius)
        return {Pick::PropertiesButton, &inst};
    if (!rect.Contains(at))
        return {};
    return {inst.IsClickArea(at - ToPointF(inst.GetPos())) ? Pick::Control : Pick::Body, &inst};
}

Pick PickLink(const LinkList& links, PointF at)
{
    Pick nearest;
    float least = kBesideLink;
    for (CLink* link : links) {
        for (int bend = 0; const Point point : link->BendPoints().All())
            if (++bend; Length(at - ToPointF(point)) <= kBendRadius)
                return {.what = Pick::Bend, .link = link, .bend = bend - 1};
        if (const float distance = NearestStretch(CourseOf(*link), at).second; distance < least) {
            least = distance;
            const bool isAtEnd = Length(at - ToPointF(link->End().GetPos())) <= kArrowLength;
            nearest = {.what = isAtEnd ? Pick::ArrowHead : Pick::Link,
                       .link = link,
                       .bend = NearestStretch(CornersOf(*link, link->BendPoints().All()), at).first};
        }
    }
    return nearest;
}

} // namespace

std::vector<PinRef> PinsOf(CInst& inst)
{
    std::vector<PinRef> pins;
    for (int in = 0; in < inst.InputCount(); ++in)
        pins.push_back({&inst, false, in});
    for (int out = 0; out < inst.OutputCount(); ++out)
        pins.push_back({&inst, true, out});
    return pins;
}

Pick PickAt(CInstCustom& module, PointF at, const Selection& selection)
{
    if (CInst* inst = FindSizeable(selection); inst && Length(at - HandleOf(*inst)) <= kHandleRadius)
        return {Pick::Handle, inst};
    const bool seesAll = !module.GetSynth().ShowsPanelsOnly();
    const Pick link = seesAll ? PickLink(module.Contents().Links(), at) : Pick{};
    for (const auto& inst : module.Insts() | std::views::reverse)
        if (const Pick pick = seesAll || inst->AsModule() ? PickInst(*inst, at, seesAll) : Pick{}; pick.inst) {
            // Left of its box a body has only its inputs, and an arrow head that comes down steeply is in plain sight.
            const bool isBesideBox = pick.what == Pick::Body && at.x < inst->GetRect(1).x + 1;
            return isBesideBox && link.what == Pick::ArrowHead ? link : pick;
        }
    return link;
}

CInst* FindSizeable(const Selection& selection)
{
    return selection.insts.size() == 1 && selection.insts.front()->IsSizeable() ? selection.insts.front() : nullptr;
}

PointF HandleOf(const CInst& inst)
{
    return ToPointF(inst.GetRect(1).BottomRight()) + PointF{-0.5f, 0.5f};
}

std::vector<PointF> CornersOf(const CLink& link, const std::vector<Point>& bends)
{
    std::vector<PointF> corners{ToPointF(link.Start().GetPos())};
    std::ranges::transform(bends, std::back_inserter(corners), ToPointF);
    corners.push_back(ToPointF(link.End().GetPos()));
    return corners;
}

std::vector<PointF> CourseOf(const CLink& link)
{
    constexpr float kFineZoom = 8;
    if (link.BendPoints().GetCount() == 0)
        return CornersOf(link, {});
    std::vector<PointF> course = link.GetCourse(kFineZoom);
    for (PointF& point : course)
        point = point / kFineZoom;
    return course;
}

bool RunsThrough(std::span<const PointF> course, const RectF& area)
{
    for (size_t i = 1; i < course.size(); ++i)
        if (PartWithin(course[i - 1], course[i], area))
            return true;
    return false;
}

RectF ReachOf(const CInst& inst)
{
    constexpr float kAllRound = 2, kWidestLetter = 1.1f;
    const RectF rect = ToRectF(inst.GetRect(1)).Inflated(kAllRound);
    const float overhang = std::max(inst.GetLabel().size() * kWidestLetter - rect.width / 2, 0.0f) / 2;
    return {rect.x - overhang, rect.y, rect.width + 2 * overhang, rect.height};
}
