// Switching a module's box between its front panel, its properties and neither.

#include "model/module/module.h"
#include "model/panel/module_gui.h"
#include "model/properties/property_rows.h"
#include "model/schematic_view.h"
#include "model/synth.h"
#include "model/wiring/link.h"
#include "platform/files/settings.h"
#include "platform/text/numbers.h"

namespace {

/// The pixels of the window that show an area of the grid that the module stands on; none while it isn't in sight.
std::optional<RectF> ToWindow(const CInstCustom& module, const RectF& area)
{
    const SchematicView* view = module.GetSynth().GetView();
    return view ? view->ToWindow(module, area.Moved(-ToPointF(module.GetPos()))) : std::nullopt;
}

/// The part of the grid that changes with the module's box: its links move too, and its label.
RectF BoundsWithLinks(const CInstCustom& module)
{
    constexpr float kRoomForLabel = 2;
    Rect bounds = module.GetRect(1);
    const auto addLinks = [&](const auto& connectors) {
        for (const auto& connector : connectors) {
            for (const CLink* link : connector->Links()) {
                std::vector<Point> points = link->BendPoints().All();
                points.insert(points.end(), {link->Start().GetPos(), link->End().GetPos()});
                for (const Point point : points)
                    bounds = bounds.United({point.x, point.y, 0, 0});
            }
        }
    };
    addLinks(module.Inputs());
    addLinks(module.Outputs());
    return ToRectF(bounds).Inflated(kRoomForLabel);
}

/// Large boxes take larger steps, so that all take about as long.
int StepBetween(Size from, Size to)
{
    constexpr int kSquaresForEachStep = 400;
    const int largest = std::max(from.width * from.height, to.width * to.height);
    const int speed = std::clamp(GetAppSettings().moduleAnimationSpeed, 1, PanelLayout::kLargestSide);
    return std::max(largest / kSquaresForEachStep, 1) * speed;
}

/// First the width, then the height.
Size Towards(Size size, Size goal, int step)
{
    if (size.width != goal.width)
        return {size.width + std::clamp(goal.width - size.width, -step, step), size.height};
    return {size.width, size.height + std::clamp(goal.height - size.height, -step, step)};
}

} // namespace

void ModulePanels::ToggleEditPanel()
{
    m_module.Flags().propertiesPinned = false;
    if (Shows(PanelKind::Properties))
        SwitchTo(m_frontPanel);
    else if (CInstModStart* properties = GetGui(PanelKind::Properties))
        SwitchTo(properties);
}

void ModulePanels::ToggleFrontPanel()
{
    m_frontPanel = Shows(PanelKind::Front) ? nullptr : GetGui(PanelKind::Front);
    SwitchTo(m_frontPanel);
}

Point ModulePanels::GetHome() const
{
    return m_module.GetPos() + m_shift;
}

void ModulePanels::SetHome(Point at)
{
    m_shift = {std::min(m_shift.x, at.x), std::min(m_shift.y, at.y)};
    m_module.SetPos(at - m_shift);
}

void ModulePanels::SwitchTo(CInstModStart* target)
{
    Size size = m_module.GetBody().GetSize();
    RectF before = BoundsWithLinks(m_module);
    m_current = target;
    m_module.GetSynth().Service<PropertyRows>().Follow();
    UpdateShape();

    CSynth& synth = m_module.GetSynth();
    if (GetAppSettings().animateModules && ToWindow(m_module, before)) {
        const Size goal = m_module.GetBody().GetSize();
        const RectF area = target ? target->GetArea() : RectF{};
        for (const int step = StepBetween(size, goal); size != goal;) {
            size = Towards(size, goal, step);
            m_module.SetBodySize(size);
            if (target) // the smaller boxes on the way have squeezed it
                target->SetArea(area, CInstGuiObject::Anchors::Keep);
            UpdateShape();
            Shows(PanelKind::Properties) ? ShiftIntoWindow() : ShiftBack(step);

            const RectF after = BoundsWithLinks(m_module);
            synth.Redraw(Enclosing(ToWindow(m_module, std::exchange(before, after).United(after)).value_or(RectF{})));
            synth.GetView()->PaintNow();
        }
    }
    if (!Shows(PanelKind::Properties))
        ReturnHome();
    synth.Redraw();
}

void ModulePanels::ShiftIntoWindow()
{
    const Rect grid = m_module.GetRect(1);
    const std::optional<RectF> pixels = ToWindow(m_module, ToRectF(grid));
    if (!pixels)
        return;
    const Rect stage = m_module.GetSynth().GetView()->GetStage();
    const float zoom = pixels->width / grid.width;
    const auto squaresToMove = [&](float overflow, int position) {
        const int squares = overflow > 0 ? TruncateToInt(overflow / zoom + 1) : 0;
        return squares < position ? squares : 0;
    };
    const Point shift{squaresToMove(pixels->Right() - stage.Right(), m_module.GetPos().x),
                      squaresToMove(pixels->Bottom() - stage.Bottom(), m_module.GetPos().y)};
    m_module.MoveBy(-shift);
    m_shift = m_shift + shift;
}

void ModulePanels::ShiftBack(int most)
{
    const Point back{std::min(m_shift.x, most), std::min(m_shift.y, most)};
    m_module.MoveBy(back);
    m_shift = m_shift - back;
}

void ModulePanels::ReturnHome()
{
    m_module.MoveBy(std::exchange(m_shift, {}));
}
