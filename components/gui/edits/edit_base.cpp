#include "components/gui/edits/edit_base.h"

#include "catalogue/kinds.h"
#include "catalogue/palette.h"
#include "catalogue/symbol.h"
#include "model/editing/field_frame.h"
#include "model/messages/mouse_message.h"
#include "model/references/reference.h"
#include "model/schematic_view.h"
#include "model/synth.h"
#include "model/wiring/link.h"
#include "platform/drawing/graphics.h"
#include "platform/files/archive.h"
#include "platform/files/settings.h"
#include "platform/text/numbers.h"

namespace {

// The first versions that have:
constexpr int kVersionWithWidth = 4;
constexpr int kVersionWithOpenFlag = 53;

/// What the body is wider than its box, in grid squares.
constexpr int kMargins = 4;

Font FontFor(const RectF& field, float zoom)
{
    return {.size = (field.height - 0.5f) * zoom};
}

} // namespace

CInstEditBase::CInstEditBase(const Placement& placement, ModuleResource row)
    : WithTextField(placement, row), m_boxWidth(GetSymbol().GetEditArea()->width)
{
}

// The value

bool CInstEditBase::PropSetValues(const StringArray& values)
{
    if (!values.empty())
        SetText(values.front());
    SendValue(NewTriggerId());
    return true;
}

void CInstEditBase::L2R_Trigger(int id, int)
{
    m_lastSendId = id;
    Read(In(0), id);
    SendValue(id);
}

void CInstEditBase::PropReadRow(int id)
{
    if (std::exchange(m_lastSendId, id) == id)
        return;
    Read(Row().TargetValue(), id);
    SendToOutput(id);
}

void CInstEditBase::SendValue(int id)
{
    SendToOutput(id);
    Row().TriggerTarget(id);
}

void CInstEditBase::SendToOutput(int id)
{
    m_lastSendId = id;
    Out(0).SendTrigger(id);
    RedrawBody(*this);
}

// References

bool CInstEditBase::IsInReferenceMode() const
{
    return GetKind() == Kind::StringVariable || GetKind() == Kind::FloatVariable || GetKind() == Kind::IntVariable;
}

bool CInstEditBase::IsSeenThroughReference() const
{
    return GetSynth().GetCurrentReference() && IsInReferenceMode();
}

std::optional<std::string> CInstEditBase::GetRefVarText() const
{
    return IsInReferenceMode() ? std::optional(GetText()) : std::nullopt;
}

std::string CInstEditBase::GetShownText() const
{
    if (!IsSeenThroughReference())
        return GetText();
    const CRefVarString* variable = GetSynth().GetCurrentReference()->FindVar(*this);
    return variable ? variable->GetValue() : "NULL";
}

// Typing

void CInstEditBase::OpenEditor(std::optional<Point> caret)
{
    std::optional<RectF> pixels = FindInWindow(*this, GetField());
    if (!pixels)
        return;
    const float zoom = pixels->width / m_boxWidth;
    pixels->width -= GetSpinnerWidth() * zoom;
    m_typing.Open({*GetDialogParent(GetSynth()),
                   OnStage(*this, EditorArea(*pixels)),
                   {FontFor(GetField(), zoom)},
                   GetShownText(),
                   [this](const std::string& text) { OnEditChange(text); }});
}

void CInstEditBase::OnEditChange(const std::string& text)
{
    if (!IsSeenThroughReference())
        SetText(text);
    else if (CRefVarString* variable = GetSynth().GetCurrentReference()->FindVar(*this))
        variable->SetValue(text);
    SendValue(NewTriggerId());
    if (SchematicView* view = GetSynth().GetView(); view && GetAppSettings().navigatorUpdates == 0)
        view->UpdateNavigator();
}

void CInstEditBase::Unregister()
{
    m_typing.End();
    CInstProperty::Unregister();
}

// The record

void CInstEditBase::SaveExtra(ArchiveWriter& archive)
{
    archive.WriteFloat(m_boxWidth);
    Row().Save(archive);
}

void CInstEditBase::LoadExtra(ArchiveReader& archive, int version)
{
    if (version >= kVersionWithWidth)
        SetBoxWidth(archive.ReadFloat());
    if (version >= kVersionWithOpenFlag)
        CInstProperty::LoadExtra(archive, version);
}

// The body

void CInstEditBase::SetWidth(Size size)
{
    SetBoxWidth(size.width - kMargins);
}

void CInstEditBase::SetBoxWidth(float width)
{
    m_boxWidth = SaneSide(width);
    PlaceOutputBeside(*this, m_boxWidth);
}

Rect CInstEditBase::GetRect(float zoom) const
{
    Rect rect = CInst::GetRect(zoom);
    rect.width = TruncateToInt(zoom * (m_boxWidth + kMargins));
    return rect;
}

RectF CInstEditBase::GetField() const
{
    RectF field = ToRectF(*GetSymbol().GetEditArea());
    field.width = m_boxWidth;
    return field;
}

void CInstEditBase::Draw(Graphics& graphics, float zoom)
{
    // Seen through a reference, only the reference's own texts can be changed.
    const bool greyed = GetSynth().GetCurrentReference() && !IsInReferenceMode();
    const PointF at = ToPointF(GetPos());
    DrawFramedField(*this, graphics, zoom, at, GetField(), palette::kGreen, greyed ? palette::kGrey : kWhite);

    const RectF field = GetField().Moved(at);
    if (PropIsShown())
        DrawPanelMark(graphics, zoom, FrameAround(field).BottomRight(), palette::kGreen);
    const RectF line{field.x, field.y + 0.125f, field.width, field.height - 0.125f};
    const std::string text = GetShownText();
    graphics.DrawString(text.substr(0, text.find('\n')), FontFor(field, zoom), kBlack, line.Scaled(zoom),
                        {.lineAlignment = Alignment::Centre, .flags = StringFormat::kNoWrap});
    DrawLabel(graphics, zoom, at);
}
