#include "components/gui/dialogs/choosers.h"

#include "model/editing/user_edit.h"
#include "model/file/record_context.h"
#include "model/synth.h"
#include "model/texts/typed_texts.h"
#include "model/wiring/journey.h"
#include "platform/files/archive.h"
#include "platform/files/parse_path.h"
#include "platform/scope.h"
#include "platform/widgets/dialogs.h"

// A component that is deleted while a trigger is under way is destroyed only afterwards: IsLive tells.
// What an answer triggers belongs to the same undo step. A Trigger Thread may sleep in that, so the edit ends first.

auto Chooser::Ask(auto dialog, const auto& question)
{
    const ScopedValue open(m_isOpen, true);
    const Journey::Pause pause;
    Window* parent = GetDialogParent(GetSynth());
    // A host waits until its plug-in has loaded, and that has no window by then.
    return parent ? dialog(parent, question) : decltype(dialog(parent, question))();
}

bool Chooser::MayOpen() const
{
    return !m_isOpen && !Journey::current.IsCausedBy(m_cancelledCause);
}

void Chooser::Cancel(int id)
{
    m_cancelledCause = Journey::current.GetCauseNumber();
    Out(kCancel).SendTrigger(id);
}

// Colour Dialog

void CInstColourDialog::L2R_Trigger(int id, int in)
{
    if (in == kAlpha)
        return;
    m_opensWith = In(kSetColour).GetColor(id).value_or(m_opensWith);
    if (in == kOpen && MayOpen())
        Show(id);
}

void CInstColourDialog::Show(int id)
{
    const std::optional<Colour> chosen = Ask(ChooseColour, m_opensWith);
    if (!chosen || !IsLive())
        return Cancel(id);
    const Journey::ByHand answer(GetSynth());
    {
        const UserEdit edit(*this);
        m_chosen = *chosen;
    }
    Out(kChosen).SendTrigger(id);
    Out(kOk).SendTrigger(id);
    GetSynth().Redraw();
}

std::optional<Colour> CInstColourDialog::R2L_GetColor(int, int)
{
    m_opensWith = m_chosen;
    return In(kAlpha).IsLinked() ? m_chosen.WithAlpha(In(kAlpha).GetInt(NewTriggerId())) : m_chosen;
}

bool CInstColourDialog::PropSetValues(const StringArray& texts)
{
    if (!texts.empty())
        m_chosen = ParseColourText(texts.front()).WithAlpha(0xFF);
    Out(kChosen).SendTrigger(NewTriggerId());
    return true;
}

StringArray CInstColourDialog::PropGetValues() const
{
    return {ToColourText(m_chosen)};
}

void CInstColourDialog::SaveExtra(ArchiveWriter& archive)
{
    for (const int channel : {m_chosen.Red(), m_chosen.Green(), m_chosen.Blue()})
        archive.WriteU8(channel);
}

void CInstColourDialog::LoadExtra(ArchiveReader& archive, int)
{
    const ByteSpan channels = archive.ReadBytes(3);
    m_chosen = Colour::FromChannels(0xFF, channels[0], channels[1], channels[2]);
}

// File Dialog

FileChoice CInstFileDialog::ReadInputs(int id) const
{
    const auto text = [&](int in, std::string unlinked) { return In(in).IsLinked() ? In(in).GetString(id) : unlinked; };
    const std::string filter = In(kFilter).GetString(id), folder = In(kFolder).GetString(id);
    const size_t dot = std::min(filter.find('.'), filter.size());
    const std::string home = GetSynth().GetSchematicFolder();
    return {.purpose = In(kType).IsLinked() && In(kType).GetInt(id) == 0 ? FileChoice::Save : FileChoice::Open,
            .title = text(kTitle, "Choose File"),
            .filter = filter.empty() ? "All files (*.*)|*.*||" : filter,
            .folder = folder.empty() ? home : ResolvePath(AddBackslash(folder), home),
            .name = text(kName, "filename" + filter.substr(dot, 4)),
            .extension = In(kExtension).GetString(id)};
}

void CInstFileDialog::L2R_Trigger(int id, int in)
{
    if (in != kOpen || !MayOpen())
        return;
    if (const auto path = Ask(ChooseFile, ReadInputs(id)); path && IsLive()) {
        const Journey::ByHand answer(GetSynth());
        {
            const UserEdit edit(*this);
            m_path = *path;
        }
        Out(kChosen).SendTrigger(NewTriggerId());
        Out(kOk).SendTrigger(NewTriggerId());
    } else {
        Cancel(NewTriggerId());
    }
    GetSynth().Redraw();
}

bool CInstFileDialog::PropSetValues(const StringArray& texts)
{
    if (!texts.empty()) {
        m_path = texts.front();
        Out(kChosen).SendTrigger(NewTriggerId());
    }
    return true;
}

void CInstFileDialog::SaveExtra(ArchiveWriter& archive)
{
    if (IsFor(RecordContext::Purpose::Undo, archive))
        archive.WriteText(m_path);
}

void CInstFileDialog::LoadExtra(ArchiveReader& archive, int)
{
    if (IsFor(RecordContext::Purpose::Undo, archive))
        m_path = archive.ReadText();
}
