#include "editor/editing/panel_places.h"

#include "model/editing/field_frame.h"
#include "model/panel/module_gui.h"

namespace {

constexpr float kRim = 1;
/// Neighbours share an edge, but for rounding.
constexpr float kTouch = 0.01f;

bool IsWithin(const CInst* inst, const InstList& owners)
{
    return inst && (std::ranges::count(owners, inst) > 0 || IsWithin(inst->GetParent(), owners));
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

void FindPlacesOnPanel(CInstModStart& panel, const InstList& owners)
{
    std::vector<CInstGuiObject*> placed, waiting;
    for (CInstGuiObject* control : ControlsOn(panel))
        (IsWithin(control, owners) ? waiting : placed).push_back(control);

    SizeF size = panel.GetArea().GetSize();
    for (CInstGuiObject* control : waiting) {
        const auto liesOn = [&](const CInstGuiObject* other) {
            return !control->GetGuiArea().Inflated(-kTouch).Intersected(other->GetGuiArea()).IsEmpty();
        };
        for (size_t tries = placed.size(); tries > 0; --tries) { // far out, a float has no place between two others
            const auto other = std::ranges::find_if(placed, liesOn);
            if (other == placed.end())
                break;
            control->MoveViewBy({(*other)->GetGuiArea().Right() - control->GetGuiArea().x, 0});
        }
        const RectF area = control->GetGuiArea();
        size = {std::max(size.width, SaneSide(area.Right() + kRim)),
                std::max(size.height, SaneSide(area.Bottom() + kRim))};
        placed.push_back(control);
    }
    if (size != panel.GetArea().GetSize())
        panel.SetSize(size);
}

void FitPanel(CInstModStart& panel)
{
    const auto controls = ControlsOn(panel);
    if (controls.empty())
        return;
    RectF taken = controls.front()->GetGuiArea();
    for (const CInstGuiObject* control : controls)
        taken = taken.United(control->GetGuiArea());
    if (!IsFinite(taken))
        return;
    for (CInstGuiObject* control : controls)
        control->MoveViewBy(PointF{kRim, kRim} - taken.TopLeft());
    panel.SetSize(taken.Inflated(kRim).GetSize());
}
