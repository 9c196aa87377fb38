#include "editor/editing/panel_places.h"

#include "model/editing/field_frame.h"
#include "model/panel/module_gui.h"
#include "model/wireless/matching.h"

namespace {

constexpr float kRim = 1;
/// Neighbours share an edge, but for rounding.
constexpr float kTouch = 0.01f;

bool IsWithin(const CInst* inst, const InstList& owners)
{
    return inst && (std::ranges::count(owners, inst) > 0 || IsWithin(inst->GetParent(), owners));
}

RectF BoundsOf(std::span<CInstGuiObject* const> controls)
{
    RectF bounds = controls.front()->GetGuiArea();
    for (const CInstGuiObject* control : controls)
        bounds = bounds.United(control->GetGuiArea());
    return bounds;
}

/// Where a control is until it is laid out.
bool IsInCorner(const CInstGuiObject* control)
{
    return control->GetGuiArea().TopLeft() == PointF{};
}

/// One alone may have been put into the corner.
bool AreLaidOut(std::span<CInstGuiObject* const> controls)
{
    return controls.size() < 2 || !std::ranges::all_of(controls, IsInCorner);
}

/// Those that would lie on others go to the right of them, and the panel grows to hold them.
void PlaceBeside(std::span<CInstGuiObject* const> others, std::span<CInstGuiObject* const> waiting,
                 CInstModStart& panel)
{
    std::vector<RectF> taken;
    for (const CInstGuiObject* control : others)
        taken.push_back(control->GetGuiArea());

    // Controls that were laid out together stay so. Where two share a corner, they weren't, and each is on its own.
    const auto cornerOf = [](const CInstGuiObject* control) { return control->GetGuiArea().TopLeft(); };
    const bool areTogether = std::ranges::all_of(
        waiting, [&](PointF corner) { return std::ranges::count(waiting, corner, cornerOf) == 1; }, cornerOf);
    const size_t groupSize = areTogether ? waiting.size() : 1;

    SizeF size = panel.GetArea().GetSize();
    for (size_t first = 0; first < waiting.size(); first += groupSize) {
        const std::span group = waiting.subspan(first, groupSize);
        const RectF before = BoundsOf(group);
        if (!IsFinite(before))
            continue;
        RectF area = before.Moved({std::max(kRim - before.x, 0.0f), std::max(kRim - before.y, 0.0f)});
        const auto isCovered = [&](const RectF& other) { return !area.Inflated(-kTouch).Intersected(other).IsEmpty(); };
        for (size_t tries = taken.size(); tries > 0; --tries) { // far out, a float has no place between two others
            const auto other = std::ranges::find_if(taken, isCovered);
            if (other == taken.end())
                break;
            area.x = other->Right();
        }
        for (CInstGuiObject* control : group)
            control->MoveViewBy(area.TopLeft() - before.TopLeft());
        taken.push_back(area);
        size = {std::max(size.width, SaneSide(area.Right() + kRim)),
                std::max(size.height, SaneSide(area.Bottom() + kRim))};
    }
    if (size != panel.GetArea().GetSize())
        panel.SetSize(size);
}

/// The panel closes in on its controls, which stay where they are on the panel around it.
void FitPanel(CInstModStart& panel)
{
    const auto controls = ControlsOn(panel);
    if (controls.empty())
        return;
    const RectF taken = BoundsOf(controls);
    if (!IsFinite(taken))
        return;
    const PointF corner = taken.TopLeft() - PointF{kRim, kRim};
    for (CInstGuiObject* control : controls)
        control->MoveViewBy(-corner);
    panel.MoveViewBy(corner);
    panel.SetSize(taken.Inflated(kRim).GetSize());
}

} // namespace

std::vector<CInstGuiObject*> ControlsOn(CInstModStart& panel)
{
    std::vector<CInstGuiObject*> controls;
    for (CInst* inst : panel.GetGuiInsts())
        if (auto* control = dynamic_cast<CInstGuiObject*>(inst))
            controls.push_back(control);
    return controls;
}

void FindPlacesOnPanel(CInstCustom& module, const InstList& owners)
{
    CInstModStart* const panel = module.Panels().GetGui(PanelKind::Front);
    if (!panel) { // its controls show further out
        if (CInstCustom* outer = module.GetParent())
            FindPlacesOnPanel(*outer, owners);
        return;
    }
    RelinkAllWireless(module.GetSynth()); // which is how most of them get there
    const auto controls = ControlsOn(*panel);
    const bool isNew = std::ranges::count(owners, panel) > 0;
    if (isNew && AreLaidOut(controls))
        return;
    std::vector<CInstGuiObject*> waiting, others;
    std::ranges::partition_copy(controls, std::back_inserter(waiting), std::back_inserter(others),
                                [&](const CInst* control) { return isNew || IsWithin(control, owners); });
    PlaceBeside(others, waiting, *panel);
}

void FindPlacesBehind(const CLink& link)
{
    CInstCustom& module = *link.End().GetOwner().GetParent();
    CInstModStart* const panel = module.Panels().GetGui(PanelKind::Front);
    if (!panel)
        return;
    const bool isItsFirstView = &link.End() == &panel->In(0) && panel->In(0).Links().size() == 1;
    if (&link.End().GetOwner() == panel->GetWirelessOut())
        FindPlacesOnPanel(module, {panel});
    else if (isItsFirstView && IsInCorner(panel) && module.GetParent())
        FindPlacesOnPanel(*module.GetParent(), {panel});
}

void MakeRoomForControls(CInstCustom& module, std::optional<SizeF> sizeWithout)
{
    RelinkAllWireless(module.GetSynth());
    CInstModStart& panel = *module.Panels().GetGui(PanelKind::Front);
    const auto controls = ControlsOn(panel);
    const RectF area = panel.GetArea(), room = RectF{0, 0, area.width, area.height}.Inflated(kTouch);
    const auto isWithin = [&](const CInstGuiObject* control) { return room.United(control->GetGuiArea()) == room; };
    const bool isNew = area.GetSize() == PanelLayout().GetArea().GetSize();
    if (!isNew && AreLaidOut(controls) && std::ranges::all_of(controls, isWithin))
        return;
    if (sizeWithout)
        panel.SetSize(*sizeWithout);
    PlaceBeside({}, controls, panel);
    FitPanel(panel);
    if (CInstCustom* outer = module.GetParent())
        FindPlacesOnPanel(*outer, {&module});
}
