#include "components/gui/controls/drop_list.h"

#include "model/editing/user_edit.h"
#include "model/synth.h"
#include "model/texts/typed_texts.h"
#include "platform/files/archive.h"
#include "platform/text/numbers.h"
#include "platform/text/text.h"
#include "platform/widgets/popup_menu.h"

namespace {

/// No screen has room for more submenus, and a list may come from anywhere.
constexpr int kDeepest = 32;

} // namespace

// The list

void CInstGuiDropList::ParseList()
{
    m_items.clear();
    for (int depth = 0; std::string & piece : ParseListText(In(kList).GetString(NewTriggerId()))) {
        if (piece == "<<")
            ++depth;
        else if (piece == ">>")
            depth = std::max(depth - 1, 0);
        else
            m_items.push_back({std::move(piece), std::min(depth, kDeepest)});
    }
    m_leaves.clear();
    for (size_t item = 0; item < m_items.size(); ++item)
        if (!IsHeader(item))
            m_leaves.push_back(item);
}

bool CInstGuiDropList::IsHeader(size_t item) const
{
    return item + 1 < m_items.size() && m_items[item + 1].depth > m_items[item].depth;
}

std::optional<int> CInstGuiDropList::ReadCheck() const
{
    const int leaf = In(kCheck).IsLinked() ? In(kCheck).GetInt(NewTriggerId()) : -1;
    return leaf >= 0 && leaf < std::ssize(m_items) ? std::optional(leaf) : std::nullopt;
}

void CInstGuiDropList::Refresh()
{
    ParseList();
    if (In(kCheck).IsLinked() && !GetSynth().IsLoading()) // the record holds what was chosen since
        m_selected = ReadCheck().value_or(0);
}

void CInstGuiDropList::L2R_Trigger(int, int in)
{
    if (in == kList) {
        Refresh();
    } else if (in == kOpen) {
        ShowList();
    } else if (in == kCheck) {
        if (m_items.empty()) // after a load, nothing has asked for them yet
            ParseList();
        m_selected = ReadCheck().value_or(m_selected);
    }
}

std::string CInstGuiDropList::R2L_GetString(int, CInstReference*, int out)
{
    if (m_items.empty())
        ParseList();
    const size_t leaf = m_selected;
    const size_t item = leaf < m_leaves.size() ? m_leaves[leaf] : leaf;
    return out == kText && item < m_items.size() ? m_items[item].text : "";
}

int CInstGuiDropList::R2L_GetInt(int, int out)
{
    if (m_items.empty())
        ParseList();
    return out == kIndex ? m_selected : out == kCount ? m_items.size() : 0;
}

// The menu

void CInstGuiDropList::ShowList()
{
    const int id = NewTriggerId();
    Window* window = GetDialogParent(GetSynth());
    const std::optional<RectF> pixels = In(kView).GetWndArea(id, {In(kX).GetFloat(id), In(kY).GetFloat(id), 1, 1});
    if (!window || !pixels)
        return;
    Refresh();
    const std::string style = In(kStyle).GetString(id);
    ShowPopupMenu(*window, Enclosing(pixels->Moved({0.5f, 0.5f})).TopLeft(), BuildMenu(),
                  {.scrolls = style == "Scroll", .rowsPerColumn = std::max(LeadingInt(style), 0)});
}

std::vector<MenuItem> CInstGuiDropList::BuildMenu()
{
    struct Level {
        std::vector<MenuItem>* menu;
        int depth; ///< of the item that opens it
    };

    const std::optional<int> checked = ReadCheck();
    std::vector<MenuItem> root;
    std::vector<Level> open{{&root, -1}};
    for (int item = 0, leaf = 0; item < std::ssize(m_items); ++item) {
        const auto& [text, depth] = m_items[item];
        while (open.back().depth >= depth)
            open.pop_back();
        MenuItem& added = open.back().menu->emplace_back(text.empty() ? " " : AsMenuText(text)); // no dividing line
        if (IsHeader(item)) {
            open.push_back({&added.submenu, depth});
            continue;
        }
        added.choose = [self = WeakRef(this), leaf] {
            if (self && self->IsLive())
                self->OnMenuChoice(leaf);
        };
        if (leaf++ == checked)
            added.ticked = true;
    }
    return root;
}

void CInstGuiDropList::OnMenuChoice(int leaf)
{
    if (leaf >= std::ssize(m_items)) // the list has changed meanwhile
        return;
    const UserEdit edit(*this);
    Choose(leaf);
}

void CInstGuiDropList::Choose(int leaf)
{
    m_selected = leaf;
    TriggerOutputsSeparately({kText, kIndex});
    GetSynth().Redraw();
}

bool CInstGuiDropList::PropSetValues(const StringArray& texts)
{
    if (!texts.empty())
        Choose(LeadingInt(texts.front()));
    return true;
}

void CInstGuiDropList::SaveExtra(ArchiveWriter& archive)
{
    archive.WriteI32(m_selected);
}

void CInstGuiDropList::LoadExtra(ArchiveReader& archive, int)
{
    m_selected = archive.ReadI32();
}
