#include "components/gui/edits/edit_base.h"

#include "catalogue/palette.h"
#include "catalogue/symbol.h"
#include "model/module/module.h"
#include "model/references/reference.h"
#include "model/synth.h"
#include "platform/drawing/graphics.h"
#include "platform/files/archive.h"
#include "platform/text/numbers.h"

namespace {

constexpr int kVersionWithWidth = 4;

/// What the body is wider than its box, in grid squares.
constexpr int kMargins = 4;
constexpr float kWidestBox = 250;

constexpr Colour kShadow{0x80808080};
constexpr PointF kShadowOffset{0.4f, 0.4f};

} // namespace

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
    ReadInput(id);
    SendValue(id);
}

void CInstEditBase::SendValue(int id)
{
    m_lastSendId = id;
    Out(0).SendTrigger(id);
    if (&GetSynth().GetCurrentModule() == GetParent())
        GetSynth().Redraw(*this);
}

void CInstEditBase::CatchUp(int id)
{
    if (m_pull.Enter(id) && id != m_lastSendId && InTriggerFanOut() && In(0).IsLinked())
        ReadInput(id);
}

bool CInstEditBase::IsInReferenceMode() const
{
    return GetKind() == Kind::StringVariable || GetKind() == Kind::FloatVariable || GetKind() == Kind::IntVariable;
}

std::optional<std::string> CInstEditBase::GetRefVarText() const
{
    return IsInReferenceMode() ? std::optional(GetText()) : std::nullopt;
}

void CInstEditBase::SaveExtra(ArchiveWriter& archive)
{
    archive.WriteFloat(m_boxWidth);
    m_property.Save(archive);
}

void CInstEditBase::LoadExtra(ArchiveReader& archive, int version)
{
    if (version >= kVersionWithWidth)
        SetBoxWidth(archive.ReadFloat());
    m_property.Load(archive, version);
}

void CInstEditBase::SetWidth(Size size)
{
    SetBoxWidth(size.width - kMargins);
}

void CInstEditBase::SetBoxWidth(float width)
{
    m_boxWidth = width >= 1 ? std::min(width, kWidestBox) : 1;
    Out(0).SetPinOffset({TruncateToInt(m_boxWidth + 2), Out(0).GetPinOffset().y});
}

Rect CInstEditBase::GetRect(float zoom) const
{
    Rect rect = CInst::GetRect(zoom);
    rect.width = TruncateToInt(zoom * (m_boxWidth + kMargins));
    return rect;
}

std::string CInstEditBase::GetShownText() const
{
    CInstReference* reference = GetSynth().GetCurrentReference();
    if (!reference || !IsInReferenceMode())
        return GetText();
    const CRefVarString* variable = reference->FindVar(*this);
    return variable ? variable->GetValue() : "NULL";
}

void CInstEditBase::Draw(Graphics& graphics, float zoom)
{
    DrawAt(graphics, ToPointF(GetPos() - Point{0, 1}) * zoom, zoom);
    DrawLabel(graphics, zoom, ToPointF(GetPos()));
}

void CInstEditBase::DrawAt(Graphics& graphics, PointF pixel, float zoom)
{
    const PointF at = pixel / zoom + PointF{0, 1};
    RectF field = ToRectF(*GetSymbol().GetEditArea()).Moved(at);
    field.width = m_boxWidth;
    const RectF frame{field.x - 1, field.y - 0.4f, field.width + 2, field.height + 0.8f};

    graphics.FillRectangle(kShadow, frame.Moved(kShadowOffset).Scaled(zoom));
    In(0).DrawPinShadow(graphics, zoom, at);
    Out(0).DrawPinShadow(graphics, zoom, at);
    graphics.FillRectangle(palette::kGreen, frame.Scaled(zoom));
    DrawConnectors(graphics, zoom, at);

    // Seen through a reference, only the reference's own texts can be changed.
    const bool greyed = GetSynth().GetCurrentReference() && !IsInReferenceMode();
    graphics.FillRectangle(greyed ? palette::kGrey : kWhite, field.Scaled(zoom));
    const RectF line{field.x, field.y + 0.125f, field.width, field.height - 0.125f};
    graphics.DrawString(GetShownText(), {.size = (field.height - 0.5f) * zoom}, kBlack, line.Scaled(zoom),
                        {.lineAlignment = Alignment::Centre, .flags = StringFormat::kNoWrap});
}
