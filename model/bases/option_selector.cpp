#include "model/bases/option_selector.h"

#include "model/editing/user_edit.h"
#include "model/messages/mouse_message.h"
#include "model/module/module.h"
#include "model/synth.h"
#include "platform/files/archive.h"
#include "platform/text/numbers.h"

namespace {

constexpr int kFirstVersionWithRecord = 13;

// In grid squares.
constexpr int kFrameWidth = 2; ///< room for the pins on both sides
constexpr float kNarrowest = 6;
constexpr float kWidest = 255;
constexpr float kRowHeight = 1.6f;
constexpr float kSquareEndMargin = 0.5f;
constexpr float kRoundEndMargin = 2;

/// Its right and bottom edges are outside.
bool Hits(const RectF& box, PointF point)
{
    return point.x >= box.x && point.x < box.Right() && point.y >= box.y && point.y < box.Bottom();
}

} // namespace

CInstOptionSelector::CInstOptionSelector(const Placement& placement, Mode mode, const Look& look)
    : CInst(placement), m_mode(mode), m_look(look)
{
    PlaceOutputs();
}

std::string CInstOptionSelector::GetOptionName(int option) const
{
    return IsOption(option) ? m_options[option] : "";
}

// The selection

void CInstOptionSelector::Select(int option)
{
    if (m_mode == Mode::Single)
        m_selection.clear();
    if (option >= 0)
        m_selection.insert(option);
}

void CInstOptionSelector::Deselect(int option)
{
    m_selection.erase(m_mode == Mode::Single ? GetSelection() : option);
}

void CInstOptionSelector::ToggleOption(int option)
{
    if (IsOptionSelected(option))
        Deselect(option);
    else if (!IsOptionBlocked(option))
        SelectAt(option, Notify::Yes);
}

void CInstOptionSelector::ToggleByHand(int option)
{
    const std::set<int> before = m_selection;
    ToggleOption(option);
    if (m_selection != before)
        NoteChangeWithoutUndo(*this);
    GetSynth().Redraw();
}

void CInstOptionSelector::DeselectIfSelected(int option)
{
    if (IsOptionSelected(option))
        Deselect(option);
}

// The body

int CInstOptionSelector::GetListRows() const
{
    return RowCentre(std::max(GetOptionCount(), 1));
}

Rect CInstOptionSelector::GetRect(float zoom) const
{
    const auto pixels = [&](double squares) { return TruncateToInt(squares * zoom); };
    return {pixels(GetPos().x - kFrameWidth / 2), pixels(GetPos().y), pixels(m_width + kFrameWidth),
            pixels(GetListRows())};
}

RectF CInstOptionSelector::GetRowRect(int option) const
{
    return {m_look.leftAligned ? kSquareEndMargin : kRoundEndMargin, RowCentre(option) - kRowHeight / 2,
            m_width - kSquareEndMargin - kRoundEndMargin, kRowHeight};
}

void CInstOptionSelector::SetWidth(Size size)
{
    SetBodyWidth(size.width - kFrameWidth);
}

void CInstOptionSelector::SetBodyWidth(float width)
{
    m_width = width >= kNarrowest ? std::min(width, kWidest) : kNarrowest; // also for NaN
    PlaceOutputs();
}

void CInstOptionSelector::PlaceOutputs()
{
    for (const auto& output : Outputs())
        output->SetPinOffset({TruncateToInt(m_width), output->GetPinOffset().y});
}

void CInstOptionSelector::RedrawList()
{
    if (GetParent() == &GetSynth().GetCurrentModule())
        GetSynth().Redraw(*this);
}

bool CInstOptionSelector::IsClickArea(PointF at)
{
    return GetOptionCount() > 0 && Hits(GetRowRect(0).United(GetRowRect(GetOptionCount() - 1)), at);
}

void CInstOptionSelector::OnSchematicClick(CMouseMsg& message)
{
    if (message.code != MouseCode::LeftDown)
        return;
    for (int option = 0; option < GetOptionCount(); ++option)
        if (Hits(GetRowRect(option), message.point - ToPointF(GetPos()))) {
            ToggleOption(option);
            return GetSynth().Redraw();
        }
}

// The record

void CInstOptionSelector::SaveExtra(ArchiveWriter& archive)
{
    archive.WriteFloat(m_width);
    archive.WriteFloat(m_height);
    if (m_mode == Mode::Single) {
        archive.WriteI32(GetSelection());
        return;
    }
    archive.WriteI32(GetSelectionCount());
    for (const int option : m_selection)
        archive.WriteI32(option);
}

void CInstOptionSelector::LoadExtra(ArchiveReader& archive, int version)
{
    if (version < kFirstVersionWithRecord)
        return;
    SetBodyWidth(archive.ReadFloat());
    m_height = archive.ReadFloat();
    std::vector<int> options(m_mode == Mode::Single ? 1 : archive.ReadCount(sizeof(int32_t)));
    for (int& option : options)
        option = archive.ReadI32();
    for (const int option : SelectedOptions())
        if (std::ranges::count(options, option) == 0)
            Deselect(option);
    for (const int option : options)
        if (!IsOptionBlocked(option))
            SelectAt(option, Notify::No);
}
