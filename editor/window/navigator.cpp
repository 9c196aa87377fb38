#include "editor/window/navigator.h"

#include "catalogue/connector_drawing.h"
#include "editor/window/editor_wnd.h"
#include "editor/window/look.h"
#include "model/contents/arrangement.h"
#include "platform/drawing/labels.h"

namespace {

constexpr int kMargin = 6, kGap = 18, kWidestName = 150;
constexpr Size kThumbnail{56, 34}, kSwitch{88, 28};

struct FaceSwitch {
    EditorWnd::Face face;
    const char* text;
    Tip tip;
};

const FaceSwitch kSwitches[] = {
    {EditorWnd::Face::Schematic, "Schematic", {"Schematic  ·  F4", "How this module works."}},
    {EditorWnd::Face::Panel, "Panel", {"Panel  ·  F4", "This module's front panel, to play on."}},
    {EditorWnd::Face::Layout, "Lay Out", {"Lay Out  ·  Ctrl+E", "Move the panel's controls, and choose its size."}},
};

/// Blocks and lines: at this size the real picture would be a blur, and a slow one.
void DrawThumbnail(Graphics& graphics, const CInstCustom& module, const Rect& box)
{
    constexpr Point kLeastExtent{60, 36};
    look::FillPlate(graphics, look::kPaper, box, look::kCorner / 2);
    const Point extent = GetExtent(module) + Point{4, 4};
    const float zoom = std::min(float(box.width) / std::max(extent.x, kLeastExtent.x),
                                float(box.height) / std::max(extent.y, kLeastExtent.y));
    const PointF corner = ToPointF(box.TopLeft());
    for (const auto& inst : module.Insts()) {
        for (const auto& output : inst->Outputs())
            for (const CLink* link : output->Links())
                graphics.DrawLine({GetConnectorDrawing(output->GetType()).colour.WithAlpha(110)},
                                  corner + ToPointF(output->GetPos()) * zoom,
                                  corner + ToPointF(link->End().GetPos()) * zoom);
    }
    for (const auto& inst : module.Insts())
        graphics.FillRectangle(look::kInk, ToRectF(inst->GetRect(1)).Inflated(-0.5f).Scaled(zoom).Moved(corner));
}

} // namespace

std::vector<Navigator::Button> Navigator::GetSwitches() const
{
    const Rect& bounds = GetBounds();
    std::vector<Button> buttons;
    const int switchesLeft = bounds.Right() - 2 * kMargin - std::size(kSwitches) * kSwitch.width;
    for (int left = switchesLeft; const FaceSwitch& each : kSwitches) {
        buttons.push_back({{left, bounds.Centre().y - kSwitch.height / 2, kSwitch.width, kSwitch.height},
                           each.text,
                           each.tip,
                           std::min(m_editor.GetFace(), EditorWnd::Face::Layout) == each.face,
                           [this, &each] { m_editor.SetFace(each.face); }});
        left += kSwitch.width;
    }
    return buttons;
}

std::vector<Navigator::Button> Navigator::GetPath(int right) const
{
    const Rect& bounds = GetBounds();
    std::vector<Button> path;
    int width = 0;
    for (CInstCustom* module = &m_editor.Module(); module; module = module->GetParent()) {
        Tip tip = TipFor(*module);
        if (!module->GetParent())
            tip.title = m_editor.GetDocumentName();
        const std::string text = Shortened(tip.title, look::kBoldFont, kWidestName);
        const int length = kThumbnail.width + MeasureString(text, look::kBoldFont).width + 3 * kMargin;
        if (bounds.x + width + length + kGap > right)
            break;
        width += length + kGap;
        path.push_back({{-width, bounds.y + kMargin, length, bounds.height - 2 * kMargin},
                        text,
                        tip,
                        path.empty(),
                        [this, module] { m_editor.Show(*module); },
                        module});
    }
    for (Button& step : path)
        step.box.x += bounds.x + kMargin + width;
    return path;
}

std::vector<Navigator::Button> Navigator::GetButtons() const
{
    std::vector<Button> buttons = GetSwitches();
    std::ranges::move(GetPath(buttons.front().box.x), std::back_inserter(buttons));
    return buttons;
}

void Navigator::Paint(Graphics& graphics)
{
    graphics.Clear(look::kPane);
    const std::vector<Button> switches = GetSwitches();
    look::FillPlate(graphics, look::kWell, switches.front().box.United(switches.back().box).Inflated(2));
    for (const Button& button : switches)
        PaintSwitch(graphics, button);
    for (const Button& step : GetPath(switches.front().box.x))
        PaintStep(graphics, step);
}

void Navigator::PaintSwitch(Graphics& graphics, const Button& button) const
{
    if (button.isCurrent)
        look::FillPlate(graphics, look::kLine, button.box);
    graphics.DrawString(button.text, look::kFont, InkOf(button), ToRectF(button.box), kCentredText);
}

void Navigator::PaintStep(Graphics& graphics, const Button& step) const
{
    const Rect& box = step.box;
    if (box == m_lit && !step.isCurrent)
        look::FillPlate(graphics, look::kRaised, box);
    const Rect thumbnail{box.x + kMargin / 2, box.Centre().y - kThumbnail.height / 2, kThumbnail.width,
                         kThumbnail.height};
    DrawThumbnail(graphics, *step.module, thumbnail);
    graphics.DrawString(step.text, step.isCurrent ? look::kBoldFont : look::kFont, InkOf(step),
                        ToRectF(box.Moved({kThumbnail.width + 2 * kMargin, 0})), look::kOneLine);
    if (!step.isCurrent)
        graphics.DrawString("›", {"Arial", 20}, look::kDimText, ToRectF({box.Right(), box.y, kGap, box.height - 2}),
                            kCentredText);
}

Colour Navigator::InkOf(const Button& button) const
{
    return button.isCurrent || button.box == m_lit ? look::kText : look::kDimText;
}

void Navigator::OnMouse(const MouseEvent& event)
{
    const std::vector<Button> buttons = GetButtons();
    const auto under =
        std::ranges::find_if(buttons, [&](const Button& each) { return each.box.Contains(event.point); });
    const Rect lit = under == buttons.end() ? Rect{} : under->box;
    if (std::exchange(m_lit, lit) != lit)
        Invalidate();
    if (event.IsLeftPress() && under != buttons.end())
        m_editor.Act(under->press);
}

Tip Navigator::GetTip(Point pixel)
{
    for (const Button& button : GetButtons())
        if (button.box.Contains(pixel))
            return button.tip;
    return {};
}
