#include "components/gui/controls/handle_control.h"

#include "model/editing/field_frame.h"
#include "model/messages/mouse_message.h"
#include "model/module/module.h"
#include "platform/drawing/shapes.h"
#include "platform/files/archive.h"
#include "platform/text/numbers.h"
#include "platform/text/text.h"

namespace {

// In grid squares.
constexpr PointF kScreenCorner{1, 1};
constexpr SizeF kMargins{4, 2}; ///< what the body and its pins have around the screen

} // namespace

RectF CDragShape::GetBox(SizeF screen) const
{
    return {centre.x * screen.width - size.width / 2, centre.y * screen.height - size.height / 2, size.width,
            size.height};
}

HandleControl::HandleControl(const Placement& placement, SizeF screen, FloatArray settings)
    : CInstDynBase2(placement), m_settings(std::move(settings))
{
    SetScreen(screen);
}

// The settings

void HandleControl::SetSetting(int index, float value)
{
    m_settings[index] = value >= 0 ? std::min(value, 1.0f) : 0; // also for what isn't a number
}

bool HandleControl::PropSetValues(const StringArray& texts)
{
    for (size_t i = 0; i < std::min(texts.size(), m_settings.size()); ++i)
        SetSetting(i, LeadingReal(texts[i]));
    Redraw();
    return true;
}

StringArray HandleControl::PropGetValues() const
{
    StringArray texts;
    for (const float setting : m_settings)
        texts.push_back(Format("%.9g", setting));
    return texts;
}

void HandleControl::SaveExtra(ArchiveWriter& archive)
{
    archive.WriteFloat(m_screen.width);
    archive.WriteFloat(m_screen.height);
    for (const float setting : m_settings)
        archive.WriteFloat(setting);
}

void HandleControl::LoadExtra(ArchiveReader& archive, int)
{
    SetScreen({archive.ReadFloat(), archive.ReadFloat()});
    for (size_t i = 0; i < m_settings.size(); ++i)
        SetSetting(i, archive.ReadFloat());
}

// The mouse

std::optional<int> HandleControl::HitShape(PointF at) const
{
    const std::vector<CDragShape> handles = GetHandles();
    for (int handle = 0; handle < std::ssize(handles); ++handle)
        if (handles[handle].GetBox(m_screen).Contains(at - kScreenCorner))
            return handle;
    return std::nullopt;
}

void HandleControl::OnSchematicClick(CMouseMsg& message)
{
    const PointF at = message.point - ToPointF(GetPos());
    if (message.code == MouseCode::LeftDown && !GetParent()->Panels().IsBeingEdited()) {
        if (const std::optional<int> handle = HitShape(at))
            m_grip.emplace(*this, *handle);
    } else if (message.code == MouseCode::CapturedMove && m_grip) {
        const PointF onScreen = at - kScreenCorner;
        DragHandle(m_grip->handle, {onScreen.x / m_screen.width, onScreen.y / m_screen.height});
        Redraw();
    } else if (message.code == MouseCode::CapturedUp) {
        m_grip.reset();
    }
}

// The body

void HandleControl::Redraw() const
{
    RedrawBody(*this);
    for (const auto& view : Inputs())
        view->Invalidate(NewTriggerId());
}

void HandleControl::SetScreen(SizeF screen)
{
    m_screen = {SaneSide(screen.width), SaneSide(screen.height)};
    PlaceOutputBeside(*this, m_screen.width);
}

void HandleControl::SetWidth(Size size)
{
    SetScreen({size.width - kMargins.width, size.height - kMargins.height});
}

Rect HandleControl::GetRect(float zoom) const
{
    return ToPixels(
        {-1, 0, TruncateToInt(m_screen.width + kMargins.width), TruncateToInt(m_screen.height + kMargins.height)},
        zoom);
}

void HandleControl::DrawBox(Graphics& graphics, float zoom, PointF at) const
{
    const RectF screen = RectF{0, 0, m_screen.width, m_screen.height}.Moved(at + kScreenCorner);
    FillRoundRect(graphics, kBlack, screen.Inflated(1).Scaled(zoom), zoom);
    DrawConnectors(graphics, zoom, at);
    DrawLabel(graphics, zoom, at);

    const Graphics::SavedState saved(graphics);
    graphics.Clip(screen.Scaled(zoom).Inflated(1));
    DrawScreen(graphics, zoom, screen.TopLeft() * zoom);
}

void HandleControl::DrawScreen(Graphics& graphics, float zoom, PointF pixel) const
{
    constexpr float kOutline = 0.2f;
    const auto [width, height] = m_screen;
    const RectF outline{0, 0, width - kOutline, height - kOutline};
    DrawRoundRect(graphics, {Colour{0x80FFFFFF}, kOutline * zoom}, outline.Scaled(zoom).Moved(pixel), zoom);

    for (const CDragShape& handle : GetHandles())
        FillRoundRect(graphics, handle.colour, handle.GetBox(m_screen).Scaled(zoom).Moved(pixel),
                      handle.size.width * zoom);

    Path line;
    for (const auto [x, y] : GetValueLine())
        line.LineTo(pixel + PointF{x * width, (1 - y) * height} * zoom);
    graphics.DrawPath({Colour{0xC8FFFF40}, 0.3f * zoom, DashStyle::Solid, LineCap::Round, LineJoin::Round}, line);
}
