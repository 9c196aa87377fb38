#include "model/panel/module_gui.h"

#include "catalogue/kinds.h"
#include "model/editing/user_edit.h"
#include "model/messages/draw_request.h"
#include "model/messages/mouse_message.h"
#include "model/module/module.h"
#include "model/schematic_view.h"
#include "model/synth.h"
#include "model/wireless/wireless_out.h"
#include "platform/drawing/graphics.h"
#include "platform/drawing/region.h"
#include "platform/files/settings.h"
#include "platform/text/numbers.h"

#include <cmath>
#include <set>

namespace {

constexpr int kVersionWithRecord = 10;

/// By so many pixels the outlines of an inner view may overhang it.
constexpr float kOverhang = 2;
/// In pixels. Of a larger panel a window shows only a part, and a picture of all of it would be slow, or not be made.
constexpr float kLongestPicture = 3000;

/// Whether links lead from the output to the component, through any others.
bool LeadsTo(const CInstOutput& output, const CInst& target, std::set<const CInst*>& visited)
{
    const auto leadsOn = [&](const auto& next) { return LeadsTo(*next, target, visited); };
    return std::ranges::any_of(output.Links(), [&](const CLink* link) {
        const CInst& inst = link->End().GetOwner();
        return &inst == &target || (visited.insert(&inst).second && std::ranges::any_of(inst.Outputs(), leadsOn));
    });
}

} // namespace

// In its module

void CInstModStart::OnEnterModule()
{
    GetParent()->Panels().RegisterModStart(*this);
}

void CInstModStart::OnLeaveModule()
{
    GetParent()->Panels().RemoveModuleGui(*this);
}

bool CInstModStart::IsCurrent() const
{
    return GetParent()->Panels().Current() == this;
}

void CInstModStart::LoadExtra(ArchiveReader& archive, int version)
{
    if (version >= kVersionWithRecord)
        CInstGuiObject::LoadExtra(archive, version);
}

Border CInstModStart::GetBorder() const
{
    return In(kHideBorder).GetBoolean(NewTriggerId()) ? Border::Hidden : Border::Shown;
}

void CInstModStart::SetSize(SizeF size)
{
    CInstGuiObject::SetSize(size);
    GetParent()->RecalcSize();
}

float CInstModStart::R2L_GetFloat(int id, int out)
{
    return out == kXOut ? GetArea().width : out == kYOut ? GetArea().height : 0;
}

void CInstModStart::L2R_Trigger(int id, int in)
{
    if (in == kX)
        m_position.x = In(kX).GetFloat(id);
    else if (in == kY)
        m_position.y = In(kY).GetFloat(id);
    else if (in == kHideBorder)
        OnBorderChanged();
}

void CInstModStart::OnInputLinksChanged(int in)
{
    if (in == kHideBorder)
        OnBorderChanged();
}

// What is on the panel

InstList CInstModStart::GetGuiInsts() const
{
    InstList found;
    Out(kView).GetGuiInsts(NewTriggerId(), found);
    return found;
}

CInstWirelessOut* CInstModStart::GetWirelessOut() const
{
    InstList found;
    Out(kView).GetWirelessOuts(NewTriggerId(), found);
    return found.size() == 1 ? static_cast<CInstWirelessOut*>(found.front()) : nullptr;
}

CInst* CInstModStart::GetLinkedViewChildren() const
{
    CInst* children = GetParent()->FindChildByKind(Kind::ToChildGuis);
    std::set<const CInst*> visited;
    return children && LeadsTo(Out(kView), *children, visited) ? children : nullptr;
}

// Painting

void CInstModStart::DrawPanel(DrawRequest request)
{
    Graphics& graphics = request.graphics;
    const Graphics::SavedState saved(graphics);
    graphics.PrependTransform(Transform::Translation(-request.origin));
    graphics.Clip(GetViewArea().Scaled(request.zoom));

    const RectF visible = graphics.GetClipBounds();
    if (visible.IsEmpty())
        return;
    request.origin = {};
    request.update = visible.Inflated(kOverhang);
    Out(kView).Draw(NewTriggerId(), request);
}

void CInstModStart::DrawPanelPicture(const DrawRequest& request)
{
    const RectF pixels = request.ToPixels(GetViewArea());
    if (!request.graphics.IsVisible(pixels))
        return;
    if (std::max(pixels.width, pixels.height) > kLongestPicture) {
        m_picture = {};
        return DrawPanel(request);
    }
    RenderPanelPicture(request);
    // On whole pixels, where the picture stays sharp.
    request.graphics.DrawImage(m_picture, {-std::round(request.origin.x), -std::round(request.origin.y)});

    const CSynth& synth = GetSynth();
    const bool inSight = GetParent()->GetParent() == &synth.GetCurrentModule();
    if (GetAppSettings().memoryOverSpeed && !synth.KeepsPanelPictures() && !inSight)
        m_picture = {};
}

void CInstModStart::RenderPanelPicture(const DrawRequest& request)
{
    const RectF panel = GetViewArea().Scaled(request.zoom);
    const Size size{TruncateToInt(panel.width) + 1, TruncateToInt(panel.height) + 1};

    Rect stale = Enclosing(request.graphics.GetClipBounds().Moved(request.origin).Inflated(1));
    if (const float density = request.graphics.GetDensity();
        m_picture.GetSize() != size || m_picture.GetDensity() != density) {
        m_picture = Image(size, density);
        stale = m_picture.Bounds();
    } else if (GetSynth().KeepsPanelPictures()) {
        return;
    }

    // Set aside, since a component that is being painted may have this panel painted again.
    Image picture = std::exchange(m_picture, {});
    {
        Graphics graphics(picture, stale);
        graphics.Clear(kTransparent);
        Out(kView).Draw(NewTriggerId(), {graphics, request.zoom, {}, ToRectF(stale).Inflated(kOverhang)});
    }
    m_picture = picture;
}

// The mouse

bool CInstModStart::HitTest(PointF point) const
{
    return Out(kView).HitTest(NewTriggerId(), point);
}

bool CInstModStart::Passes(const CMouseMsg& message) const
{
    if (message.code != MouseCode::Move)
        return true;
    CInstInput& enable = *Inputs().back();
    return enable.IsLinked() ? enable.GetBoolean(NewTriggerId()) : m_mouseMovesByDefault;
}

void CInstModStart::OnPanelMouse(CMouseMsg& message)
{
    if (!Passes(message))
        return;
    const PointF corner = ToPointF(GetParent()->GetPos()) + GetArea().TopLeft();
    const ScopedValue point(message.point, message.point - corner);
    const ScopedValue panelPoint(message.panelPoint, message.panelPoint - corner);
    message.panelOwner = this;
    Out(kView).MouseEvent(NewTriggerId(), message);
}

void CInstModStart::L2R_MouseEvent(int id, CMouseMsg& message, int in)
{
    if (Passes(message))
        CInstGuiObject::L2R_MouseEvent(id, message, in);
}

// The window: a panel may be seen through the outer view, or in the module's box

void CInstModStart::R2L_Invalidate(int id, int out)
{
    R2L_InvalidateArea(id, Region(GetViewArea()), out);
}

void CInstModStart::R2L_InvalidateArea(int id, const Region& region, int out)
{
    CInstGuiObject::R2L_InvalidateArea(id, region, out);
    if (IsCurrent())
        GetSynth().RedrawRegion(*GetParent(), region.Moved(GetArea().TopLeft()));
}

std::optional<RectF> CInstModStart::R2L_GetWndArea(int id, const RectF& area, int out)
{
    // While a dialog is open, editors and menus open over that, and only the outer view can lead there.
    const bool isInDialog = GetSynth().Service<OpenDialog>().window;
    if (const SchematicView* view = GetSynth().GetView(); view && IsCurrent() && !isInDialog)
        if (const std::optional<RectF> pixels = view->ToWindow(*GetParent(), area.Moved(GetArea().TopLeft())))
            return pixels;
    return CInstGuiObject::R2L_GetWndArea(id, area, out);
}
