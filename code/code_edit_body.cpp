// The code component on the schematic: its picture, and typing into it.

#include "code/code_edit.h"

#include "catalogue/palette.h"
#include "code/colouring.h"
#include "model/editing/field_frame.h"
#include "model/messages/mouse_message.h"
#include "model/schematic_view.h"
#include "model/synth.h"
#include "platform/drawing/graphics.h"
#include "platform/files/settings.h"
#include "platform/messages.h"

namespace {

using Mode = CInstCodeEdit::Mode;

Colour FrameColour(Mode mode)
{
    switch (mode) {
    case Mode::Assembler: return palette::kGreen;
    case Mode::Dsp: return {0xFF000060};
    case Mode::Events: return palette::kRed;
    case Mode::Untranslated: break;
    }
    return kTransparent;
}

std::vector<CFormat> FormatCode(Mode mode, std::string_view text)
{
    switch (mode) {
    case Mode::Assembler: return FormatAsmCode(text);
    case Mode::Dsp: return FormatEasyCode(text);
    case Mode::Events: return FormatEventCode(text);
    case Mode::Untranslated: break;
    }
    return {};
}

} // namespace

std::vector<Colour> CInstCodeEdit::ColourCode(std::string_view text) const
{
    // A span runs on into the byte behind its token, unless a later one claims that.
    std::vector<Colour> colours(text.size() + 1, kBlack);
    for (const auto& [start, end, colour] : FormatCode(m_mode, text))
        std::fill(&colours[start], &colours[end] + 1, Colour{static_cast<uint32_t>(colour)}.WithAlpha(0xFF));
    return colours;
}

RectF CInstCodeEdit::GetField() const
{
    return ToRectF({1, 0, m_editSize.width, m_editSize.height});
}

void CInstCodeEdit::Draw(Graphics& graphics, float zoom)
{
    const PointF at = ToPointF(GetPos());
    DrawFramedField(*this, graphics, zoom, at, GetField(), FrameColour(m_mode));
    m_pane.Draw(graphics, zoom, at, GetField(), m_text);
    DrawComplaint(graphics, zoom);
    DrawLabel(graphics, zoom, at);
}

/// In a strip at the foot of the text.
void CInstCodeEdit::DrawComplaint(Graphics& graphics, float zoom)
{
    if (m_complaint.empty() || m_pane.Editor().IsOpen())
        return;
    const Font font{"Arial", 1.3f * zoom};
    RectF strip = GetField().Moved(ToPointF(GetPos())).Scaled(zoom);
    const float height = std::min(MeasureString(m_complaint, font, {strip.width, 0}).height, strip.height);
    strip.y = strip.Bottom() - height;
    strip.height = height;
    const Graphics::SavedState saved(graphics);
    graphics.Clip(strip);
    graphics.FillRectangle(palette::kRed, strip);
    graphics.DrawString(m_complaint, font, kWhite, strip);
}

void CInstCodeEdit::OpenEditor(std::optional<Point> caret)
{
    const auto finish = [this, before = m_text]() mutable {
        Warn("");
        if (std::exchange(before, m_text) != m_text)
            SetCodeText(m_text);
    };
    m_pane.Open(GetField(), m_text, caret, {[this](const std::string& text) { OnTextChanged(text); }, finish});
    Warn(m_complaint);
}

void CInstCodeEdit::Warn(const std::string& complaint) const
{
    if (SchematicView* view = GetSynth().GetView())
        view->Warn(complaint);
}

/// The connectors stay as they are until the edit ends.
void CInstCodeEdit::OnTextChanged(const std::string& text)
{
    m_text = text;
    if (m_mode != Mode::Events && GetAppSettings().compileAsYouType) {
        const MessageRedirect halfWritten([](const std::string&) {}); // what is still wrong at the end is told then
        ApplyCode();
        GetSynth().Compile();
    } else {
        m_complaint = FindComplaint();
    }
    if (m_mode == Mode::Events)
        m_events.SetText(m_text);
    Warn(m_complaint);
    Out(kTextOutput).SendTrigger(NewTriggerId());
}
