#include "components/gui/edits/number_edits.h"

#include "catalogue/palette.h"
#include "model/messages/mouse_message.h"
#include "model/panel/left_button.h"
#include "model/schematic_view.h"
#include "model/synth.h"
#include "platform/drawing/graphics.h"
#include "platform/files/archive.h"
#include "platform/files/settings.h"
#include "platform/text/numbers.h"
#include "platform/text/text.h"
#include "platform/window/input.h"

#include <cmath>

namespace {

constexpr float kPixelsPerStep = 8;
constexpr float kLargestStep = 100'000, kSmallestRoundStep = 1e-6f;

/// Ten times as much for every four steps to the right.
float PowerOfTen(float sideways, bool round)
{
    return std::min(std::pow(10.0f, round ? std::trunc(sideways / 4) : sideways / 4), kLargestStep);
}

} // namespace

// The spinner

RectF NumberEdit::GetSpinner() const
{
    const RectF field = GetField();
    return {field.Right() - GetSpinnerWidth(), field.y, GetSpinnerWidth(), field.height};
}

void NumberEdit::OnSchematicClick(CMouseMsg& message)
{
    if (m_spin && message.IsCaptured()) {
        DragValue(message);
        if (message.code == MouseCode::CapturedUp)
            m_spin.reset();
    } else if (message.code == MouseCode::LeftDown && !GetSynth().Service<LeftButton>().IsTaken()) {
        if (!IsOnSpinner(message.point - ToPointF(GetPos())))
            return CInstEditBase::OnSchematicClick(message);
        m_spin.emplace(*this, message.point);
        RedrawBody(*this);
    }
}

void NumberEdit::DragValue(const CMouseMsg& message)
{
    const auto [sideways, down] = (message.point - m_spin->press) * message.pixelScale / kPixelsPerStep;
    if (const Modifiers keys = GetModifiers(); !keys.shift) // which holds the step as it is
        m_spin->stepSize = std::abs(down) <= 1 ? 0 : GetStepSize(sideways, keys.control);
    SpinTo(m_spin->start, std::trunc(down) * m_spin->stepSize);
    SendValue(NewTriggerId());
    if (SchematicView* view = GetSynth().GetView())
        view->UpdateNavigator();
}

void NumberEdit::Unregister()
{
    m_spin.reset();
    CInstEditBase::Unregister();
}

void NumberEdit::Draw(Graphics& graphics, float zoom)
{
    constexpr float kSmallestZoomWithArrows = 5;
    CInstEditBase::Draw(graphics, zoom);

    const RectF box = GetSpinner().Moved(ToPointF(GetPos())).Scaled(zoom);
    graphics.FillRectangle(LinearGradient{box, palette::kGrey, Colour{0xFFE7E7E7}, 270}, box);
    graphics.DrawRectangle({palette::kGrey, zoom / 8}, box);

    const Colour ink = m_spin ? Colour{0xFF008400} : palette::kDarkGrey;
    const auto down = [&](float fraction) { return PointF{box.Centre().x, box.y + fraction * box.height}; };
    if (zoom <= kSmallestZoomWithArrows)
        return graphics.DrawLine({ink, zoom / 8}, down(0.1f), down(0.9f));

    graphics.DrawLine({ink, zoom / 8}, down(0.2f), down(0.8f));
    const auto arrow = [&](float from, float to, Colour shine) {
        graphics.DrawArrow({shine, 0.3f * zoom}, down(from) - PointF{1, 0}, down(to) - PointF{1, 0});
        graphics.DrawArrow({ink, 0.3f * zoom}, down(from), down(to));
    };
    arrow(0.2f, 0.1f, kWhite);
    arrow(0.8f, 0.9f, Colour{0xFFE1E1E1});
}

// Int

void CInstEditInt::SaveExtra(ArchiveWriter& archive)
{
    CInstEditBase::SaveExtra(archive);
    archive.WriteI32(m_value);
}

void CInstEditInt::LoadExtra(ArchiveReader& archive, int version)
{
    CInstEditBase::LoadExtra(archive, version);
    SetValue(archive.ReadI32());
}

void CInstEditInt::SetValue(int value)
{
    m_value = value;
    m_typed.reset();
}

std::string CInstEditInt::GetText() const
{
    return m_typed ? *m_typed : Format("%d", m_value);
}

void CInstEditInt::SetText(const std::string& text)
{
    m_value = LeadingInt(text);
    m_typed = text;
}

float CInstEditInt::GetStepSize(float sideways, bool round) const
{
    return sideways > 0 ? PowerOfTen(sideways, round) : 1;
}

void CInstEditInt::SpinTo(double start, float downwards)
{
    SetValue(TruncateToInt(start) - TruncateToInt(downwards - 0.5));
}

// Float

StringArray CInstEditFloat::PropGetValues() const
{
    if (std::isinf(m_value))
        return {m_value > 0 ? "1e39" : "-1e39"};
    const std::string brief = Format("%g", m_value);
    return {static_cast<float>(LeadingReal(brief)) == m_value ? brief : Format("%.9g", m_value)};
}

void CInstEditFloat::SaveExtra(ArchiveWriter& archive)
{
    CInstEditBase::SaveExtra(archive);
    archive.WriteFloat(m_value);
}

void CInstEditFloat::LoadExtra(ArchiveReader& archive, int version)
{
    CInstEditBase::LoadExtra(archive, version);
    m_value = archive.ReadFloat();
}

std::string CInstEditFloat::GetText() const
{
    return FloatToText(m_value);
}

void CInstEditFloat::SetText(const std::string& text)
{
    m_value = LeadingReal(text);
}

float CInstEditFloat::GetStepSize(float sideways, bool round) const
{
    if (round)
        return std::max(PowerOfTen(sideways, round), kSmallestRoundStep);
    return sideways >= 0 ? sideways : std::pow(10.0f, sideways / 10);
}
