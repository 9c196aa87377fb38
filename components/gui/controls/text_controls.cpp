#include "components/gui/controls/text_controls.h"

#include "model/messages/mouse_message.h"
#include "model/synth.h"
#include "platform/drawing/graphics.h"
#include "platform/files/archive.h"
#include "platform/text/encoding.h"
#include "platform/widgets/popup_list.h"

TextLook TextControl::GetLook(int id, float areaHeight, float zoom) const
{
    Font font = In(kFont).GetFont(id, zoom).value_or(Font{});
    font.size = (areaHeight - 0.5f) * zoom;
    return {font, In(kTextColour).GetColor(id).value_or(kBlack), In(kBackColour).GetColor(id).value_or(kWhite)};
}

void TextControl::Paint(int id, const DrawRequest& request, const RectF& box)
{
    const float drop = request.zoom / 8;
    const TextLook look = GetLook(id, box.height / request.zoom, request.zoom);
    request.graphics.DrawString(m_text.substr(0, m_text.find('\n')), look.font, look.text,
                                {box.x, box.y + drop, box.width, box.height - drop},
                                {.lineAlignment = Alignment::Centre, .flags = StringFormat::kNoWrap});
}

bool TextControl::Contains(PointF point) const
{
    const std::optional<RectF> area = In(kArea).GetArea(NewTriggerId());
    return area && area->Contains(point);
}

bool TextControl::L2R_HitTest(int id, PointF point, int)
{
    return Out(kView).HitTest(id, point) || Contains(point);
}

void TextControl::L2R_MouseEvent(int id, CMouseMsg& message, int)
{
    if (message.code != MouseCode::LeftDown || !Contains(message.point))
        return Out(kView).MouseEvent(id, message);
    message.handled = true;
    OpenInWindow();
}

void TextControl::OpenInWindow()
{
    const int id = NewTriggerId();
    Window* window = GetDialogParent(GetSynth());
    const std::optional<RectF> area = In(kArea).GetArea(id);
    const std::optional<RectF> pixels = window && area ? In(kView).GetWndArea(id, *area) : std::nullopt;
    if (pixels && IsFinite(*pixels) && !pixels->IsEmpty())
        Open({*window, *pixels, GetLook(id, area->height, pixels->height / area->height)});
}

bool TextControl::PropSetValues(const StringArray& texts)
{
    if (!texts.empty())
        m_text = texts.front();
    SendChange();
    GetSynth().Redraw();
    return true;
}

void TextControl::SaveExtra(ArchiveWriter& archive)
{
    archive.WriteText(m_text);
}

void TextControl::LoadExtra(ArchiveReader& archive, int)
{
    m_text = archive.ReadText();
}

// Edit Control

void CInstGuiEdit::L2R_Trigger(int id, int in)
{
    if (in == kSet && m_set.Enter(id))
        m_text = In(kSet).GetString(id);
    else if (in == kStart)
        OpenInWindow();
}

std::optional<int> CInstGuiEdit::L2R_GetMouseCursor(int id, PointF point, int)
{
    const std::optional<int> wanted = Out(kView).GetMouseCursor(id, point);
    return wanted || !Contains(point) ? wanted : BodyCursor::kText;
}

void CInstGuiEdit::Open(const Field& field)
{
    if (m_typing.IsOpen())
        return;
    const bool onlyOnFinish = In(kOnlyOnFinish).GetBoolean(NewTriggerId());
    const auto changed = [=, this](const std::string& text) {
        m_text = text;
        if (!onlyOnFinish)
            SendChange();
        GetSynth().Redraw();
    };
    const auto ended = [=, this](EditEnd how) {
        if (onlyOnFinish && how != EditEnd::Cancelled) // which has sent the old text
            SendChange();
        Out(kIsEditing).SendTrigger(NewTriggerId());
        GetSynth().Redraw();
    };
    m_typing.Open({field.window, EditorArea(field.pixels), field.look, m_text, changed, ended});
    Out(kIsEditing).SendTrigger(NewTriggerId());
}

// Popup List Control

int CInstGuiPopupList::FindSelected()
{
    if (m_items.empty()) // on loading, another component may ask first
        ReadItems();
    const auto found = std::ranges::find_if(m_items, std::bind_front(ReadAlike, m_text));
    return found != m_items.end() ? found - m_items.begin() : -1;
}

void CInstGuiPopupList::L2R_Trigger(int, int in)
{
    if (in == kList) {
        ReadItems();
        if (FindSelected() < 0 && !GetSynth().IsLoading()) // the list may yet be on its way
            m_text = m_items.empty() ? "" : m_items.front();
    } else if (in == kSet && In(kSet).IsLinked()) {
        if (const size_t item = In(kSet).GetInt(NewTriggerId()); item < m_items.size())
            m_text = m_items[item];
    }
}

void CInstGuiPopupList::Open(const Field& field)
{
    PopupList list{Enclosing(field.pixels), field.look, m_items, FindSelected()};
    if (In(kRows).IsLinked())
        list.mostRows = In(kRows).GetInt(NewTriggerId());
    list.choose = [self = WeakRef(this), items = m_items](int item) { // the list may change while it is open
        if (self && self->IsLive())
            self->OnListSelection(items[item]);
    };
    ShowPopupList(field.window, std::move(list));
}

void CInstGuiPopupList::OnListSelection(const std::string& text)
{
    const UserEdit edit(*this);
    m_text = text;
    SendChange();
    GetSynth().Redraw();
}

void CInstGuiPopupList::SendChange()
{
    TriggerOutputsSeparately({kTextOut, kIndexOut});
}
