#include "components/gui/edits/index_selector.h"

#include "catalogue/palette.h"
#include "model/editing/user_edit.h"
#include "model/file/record_context.h"
#include "model/messages/mouse_message.h"
#include "model/synth.h"
#include "model/texts/typed_texts.h"
#include "platform/text/encoding.h"
#include "platform/text/numbers.h"

CInstIndexSelector::CInstIndexSelector(const Placement& placement)
    : WithProperty(placement, ModuleResource::DropList, Mode::Single,
                   Look{.highlight{0xFF80C080}, .selected{0xFF004000}, .selectionLine = false, .textIndent = 0.5f}),
      m_awaitsRefresh(GetSynth().IsLoading())
{
}

// The options

void CInstIndexSelector::FillOptions()
{
    if (std::string text = In(kList).GetString(NewTriggerId()); text != m_listText) {
        StringArray names = ParseListText(text);
        if (In(kSort).GetBoolean(NewTriggerId()))
            std::ranges::sort(names);
        SetOptions(std::move(names));
        m_listText = std::move(text);
    }
    if (GetSynth().IsLoading() && (GetOptionCount() == 0 || IsOption(GetSelection())))
        return; // the list may yet be on its way, and the record holds what was chosen since
    if (!IsOption(GetSelection()))
        Select(GetOptionCount() > 0 ? 0 : kNone);
    SelectByName(In(kSet).GetString(NewTriggerId()));
}

void CInstIndexSelector::SelectByName(const std::string& name)
{
    if (name.empty() || ReadAlike(GetOptionName(GetSelection()), name))
        return;
    for (int option = 0; option < GetOptionCount(); ++option)
        if (ReadAlike(GetOptionName(option), name))
            return Select(option);
}

void CInstIndexSelector::FillOptionsOnce()
{
    if (std::exchange(m_awaitsRefresh, false))
        FillOptions();
}

int CInstIndexSelector::R2L_GetInt(int, int out)
{
    FillOptionsOnce();
    return out == kIndex && IsOption(GetSelection()) ? GetSelection() : 0;
}

std::string CInstIndexSelector::R2L_GetString(int, CInstReference*, int out)
{
    FillOptionsOnce();
    return out == CPropObject::kList ? JoinOptions() : out == kName ? GetOptionName(GetSelection()) : "";
}

std::string CInstIndexSelector::JoinOptions() const
{
    std::string list;
    for (int option = 0; option < GetOptionCount(); ++option)
        list += (option > 0 ? "," : "") + GetOptionName(option);
    return list;
}

// The selection

void CInstIndexSelector::SendSelection(int id)
{
    TriggerOutputs(id, {kIndex, kName});
    RedrawList();
}

void CInstIndexSelector::L2R_Trigger(int id, int)
{
    RedrawList(); // as far as it reaches now: it may be about to shrink
    FillOptions();
    if (m_trigger.Enter(id))
        SendSelection(id);
    Row().FillTarget();
}

void CInstIndexSelector::SelectAt(int option, Notify notify)
{
    Select(option);
    if (notify == Notify::Yes)
        SendSelection(NewTriggerId());
    Row().TriggerTarget(NewTriggerId());
}

bool CInstIndexSelector::PropSetValues(const StringArray& texts)
{
    if (const int option = texts.empty() ? kNone : LeadingInt(texts.front()); IsOption(option))
        SelectAt(option, Notify::Yes);
    return true;
}

void CInstIndexSelector::PropReadRow(int id)
{
    Select(Row().TargetValue().GetInt(id));
    SendSelection(id);
}

// The record

void CInstIndexSelector::SaveExtra(ArchiveWriter& archive)
{
    WithProperty::SaveExtra(archive);
    if (IsFor(RecordContext::Purpose::Undo, archive)) {
        archive.WriteText(m_listText);
        archive.WriteText(JoinOptions());
    }
}

void CInstIndexSelector::LoadExtra(ArchiveReader& archive, int version)
{
    WithProperty::LoadExtra(archive, version);
    if (IsFor(RecordContext::Purpose::Undo, archive)) {
        m_listText = archive.ReadText();
        SetOptions(ParseListText(archive.ReadText()));
    }
}

// The body

int CInstIndexSelector::GetListRows() const
{
    return std::max(RowCentre(InputCount()), CInstOptionSelector::GetListRows());
}

void CInstIndexSelector::Draw(Graphics& graphics, float zoom)
{
    CInstOptionSelector::Draw(graphics, zoom);
    if (PropIsShown())
        DrawPanelMark(graphics, zoom, ToPointF(GetPos()) + PointF(GetBodyWidth(), GetListRows()), palette::kBoxGrey);
}

void CInstIndexSelector::OnSchematicClick(CMouseMsg& message)
{
    if (message.code != MouseCode::LeftDown)
        return;
    const UserEdit edit(*this);
    CInstOptionSelector::OnSchematicClick(message);
}
