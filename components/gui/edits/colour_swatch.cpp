#include "components/gui/edits/colour_swatch.h"

#include "model/editing/user_edit.h"
#include "model/messages/mouse_message.h"
#include "model/texts/typed_texts.h"
#include "platform/drawing/shapes.h"
#include "platform/files/archive.h"
#include "platform/widgets/dialogs.h"

namespace {

/// Before it, the colour stood between the two halves of the property's record.
constexpr int kVersionWithColourLast = 59;

constexpr RectF kSwatch{1.25f, 2, 2.5f, 2};

Colour ReadColour(ArchiveReader& archive)
{
    const ByteSpan channels = archive.ReadBytes(4);
    return Colour::FromChannels(channels[0], channels[1], channels[2], channels[3]);
}

} // namespace

void CInstColour::SetColour(Colour colour, int id)
{
    if (!m_change.Enter(id))
        return;
    m_colour = colour;
    Out(0).SendTrigger(id);
    Row().TriggerTarget(id);
    RedrawBody(*this);
}

bool CInstColour::PropSetValues(const StringArray& texts)
{
    if (!texts.empty())
        SetColour(ParseColourText(texts.front()), NewTriggerId());
    return true;
}

StringArray CInstColour::PropGetValues() const
{
    return {ToColourText(m_colour)};
}

void CInstColour::PropReadRow(int id)
{
    SetColour(Row().TargetValue().GetColor(id).value_or(m_colour), id);
}

void CInstColour::PropStartEdit()
{
    const WeakRef<CInst> self(this);
    const std::optional<Colour> chosen = ChooseColour(GetDialogParent(GetSynth()), m_colour);
    if (!chosen || !self || !IsLive())
        return;
    const UserEdit edit(*this);
    SetColour(*chosen, NewTriggerId());
}

void CInstColour::DrawBox(Graphics& graphics, float zoom, PointF at) const
{
    CInstProperty::DrawBox(graphics, zoom, at);
    FillRoundRect(graphics, m_colour, kSwatch.Moved(at).Scaled(zoom), zoom);
}

bool CInstColour::IsClickArea(PointF at)
{
    return kSwatch.Contains(at);
}

void CInstColour::OnSchematicClick(CMouseMsg& message)
{
    if (message.code == MouseCode::LeftDown)
        PropStartEdit();
}

void CInstColour::SaveExtra(ArchiveWriter& archive)
{
    Row().Save(archive);
    for (const int channel : {m_colour.Alpha(), m_colour.Red(), m_colour.Green(), m_colour.Blue()})
        archive.WriteU8(channel);
}

void CInstColour::LoadExtra(ArchiveReader& archive, int version)
{
    Row().LoadOpenFlag(archive);
    if (version < kVersionWithColourLast)
        m_colour = ReadColour(archive);
    Row().LoadBinding(archive, version);
    if (version >= kVersionWithColourLast)
        m_colour = ReadColour(archive);
}
