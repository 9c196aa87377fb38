// A module's box on the schematic: its size, and what the mouse does in it.

#include "model/messages/mouse_message.h"
#include "model/module/module.h"
#include "model/panel/module_gui.h"
#include "model/synth.h"

namespace {

constexpr int kNarrowestBody = 2;

} // namespace

Rect CInstCustom::GetBody() const
{
    const CInstModStart* gui = m_panels.Current();
    const Size size = gui ? gui->Layout().GetBox() : m_size;
    return {-1, 0, size.width, size.height};
}

void CInstCustom::SetBodySize(Size size)
{
    if (CInstModStart* gui = m_panels.Current()) {
        gui->SetBox(size);
        gui->ApplyEdgeAnchors();
    } else {
        m_size = {std::min(size.width, PanelLayout::kLargestSide), size.height};
    }
}

Rect CInstCustom::GetRect(float zoom) const
{
    const Rect body = GetBody();
    return ToPixels({body.x - 1, body.y, body.width + 2, body.height}, zoom); // with the pins
}

void CInstCustom::SetWidth(Size size)
{
    // A plain box is as tall as its connectors need.
    const int height = m_panels.Current() ? size.height : kPlainBox.height;
    SetBodySize({std::max(size.width - 2, kNarrowestBody), std::max(height, HeightForConnectors())});
    RecalcSize();
}

bool CInstCustom::IsClickArea(PointF at)
{
    const CInstModStart* gui = m_panels.Current();
    return gui && gui->HitTestFrontPanel(at) && gui->HitTest(at - gui->GetArea().TopLeft());
}

std::optional<int> CInstCustom::HitTestEdit(PointF at)
{
    const CInstModStart* gui = m_panels.Current();
    return gui && gui->HitTestFrontPanel(at) ? gui->GetMouseCursor(at - gui->GetArea().TopLeft()).value_or(0) : 0;
}

void CInstCustom::OnSchematicClick(CMouseMsg& message)
{
    if (CInstModStart* gui = m_panels.Current())
        gui->OnPanelMouse(message);
}
