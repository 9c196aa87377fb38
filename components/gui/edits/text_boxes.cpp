#include "components/gui/edits/text_boxes.h"

#include "catalogue/palette.h"
#include "catalogue/symbol.h"
#include "model/editing/field_frame.h"
#include "model/messages/mouse_message.h"
#include "platform/drawing/graphics.h"
#include "platform/files/archive.h"
#include "platform/text/numbers.h"
#include "platform/text/text.h"

namespace {

/// What the body has around its field, in grid squares.
constexpr SizeF kMargins{4, 2};

} // namespace

void TextBox::Show(const std::string& text)
{
    if (text == m_text) // it may be what is being typed, come round a loop
        return;
    m_text = text;
    m_pane.Editor().Show(text);
    RedrawBody(*this);
}

bool TextBox::PropSetValues(const StringArray& texts)
{
    if (!texts.empty()) {
        Show(texts.front());
        Out(0).SendTrigger(NewTriggerId());
    }
    return true;
}

void TextBox::OpenEditor(std::optional<Point> caret)
{
    const auto send = [this](const std::string& text) {
        m_text = text;
        Out(0).SendTrigger(NewTriggerId());
    };
    m_pane.Open(GetField(), m_text, caret, {send});
}

// Text

bool CInstMultiLineEdit::R2L_GetBoolean(int, int)
{
    constexpr std::string_view kYes[] = {"TRUE", "YES", "T", "Y", "ON"};
    return std::ranges::count(kYes, ToUpper(m_text)) > 0;
}

void CInstMultiLineEdit::L2R_Trigger(int id, int)
{
    Show(PullTextFor(*this, m_text, In(0), id));
    m_pane.ScrollToTop();
    Out(0).SendTrigger(id);
}

void CInstMultiLineEdit::L2R_Midi(int id, const MidiMessage& message, int)
{
    Show(DescriptionOf(message).value_or(m_text));
    if (!m_pane.Editor().IsOpen())
        Out(0).SendTrigger(id);
}

Rect CInstMultiLineEdit::GetRect(float zoom) const
{
    return ToPixels(
        {-1, -1, TruncateToInt(m_size.width + kMargins.width), TruncateToInt(m_size.height + kMargins.height)}, zoom);
}

void CInstMultiLineEdit::SetWidth(Size size)
{
    SetFieldSize({size.width - kMargins.width, size.height - kMargins.height});
}

void CInstMultiLineEdit::SetFieldSize(SizeF size)
{
    m_size = {SaneSide(size.width), SaneSide(size.height, 2)};
    PlaceOutputBeside(*this, m_size.width);
}

void CInstMultiLineEdit::Draw(Graphics& graphics, float zoom)
{
    const PointF at = ToPointF(GetPos());
    DrawFramedField(*this, graphics, zoom, at, GetField(), palette::kGreen);
    DrawText(graphics, zoom, at);
    DrawLabel(graphics, zoom, at);
}

void CInstMultiLineEdit::SaveExtra(ArchiveWriter& archive)
{
    archive.WriteFloat(m_size.width);
    archive.WriteFloat(m_size.height);
    archive.WriteText(m_text);
}

void CInstMultiLineEdit::LoadExtra(ArchiveReader& archive, int)
{
    SetFieldSize({archive.ReadFloat(), archive.ReadFloat()});
    m_text = archive.ReadText();
}

// Multi-line Edit

RectF CInstEditML::GetField() const
{
    return ToRectF(*GetSymbol().GetEditArea());
}

void CInstEditML::Draw(Graphics& graphics, float zoom)
{
    CInst::Draw(graphics, zoom);
    const PointF at = ToPointF(GetPos());
    graphics.FillRectangle(kWhite, GetField().Moved(at).Scaled(zoom));
    DrawText(graphics, zoom, at);
}

void CInstEditML::SaveExtra(ArchiveWriter& archive)
{
    archive.WriteText(m_text);
}

void CInstEditML::LoadExtra(ArchiveReader& archive, int)
{
    m_text = archive.ReadText();
}
