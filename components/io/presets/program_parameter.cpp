#include "components/io/presets/program_parameter.h"

#include "components/data/values.h"
#include "model/synth.h"
#include "model/wiring/change_watch.h"
#include "platform/files/archive.h"
#include "platform/messages.h"
#include "platform/text/text.h"

namespace {

/// An array keeps its length.
void Overwrite(PresetValue& target, const PresetValue& value)
{
    if (target.index() != value.index())
        return;
    if (FloatArray* entries = std::get_if<FloatArray>(&target)) {
        const FloatArray& given = std::get<FloatArray>(value);
        std::copy_n(given.begin(), std::min(given.size(), entries->size()), entries->begin());
    } else {
        target = value;
    }
}

size_t BytesOf(const PresetValue& value)
{
    if (const auto* text = std::get_if<std::string>(&value))
        return text->size();
    const auto* entries = std::get_if<FloatArray>(&value);
    return (entries ? entries->size() : 1) * sizeof(float);
}

} // namespace

std::vector<ProgramParameter*> ProgramParameter::Below(CInstOutput& presets)
{
    InstList found;
    presets.GetPresetInsts(found);
    std::vector<ProgramParameter*> parameters;
    for (CInst* inst : found)
        parameters.push_back(static_cast<ProgramParameter*>(inst));
    return parameters;
}

ProgramParameter::ProgramParameter(const Placement& placement, const PresetValue& blank)
    : CInstPresetBase(placement), m_value(blank), m_stored{blank}
{
}

// What the manager says

void ProgramParameter::L2R_GetPresetInsts(InstList& found, int)
{
    if (std::ranges::find(found, this) == found.end()) // two ways may lead here
        found.push_back(this);
}

void ProgramParameter::L2R_SetNProgs(int count, int)
{
    if (!IsStoredInPresets())
        return;
    if (count > std::ssize(m_stored)) {
        const PresetValue usual = GetDefault();
        count = Affordable(count, m_stored.size(), BytesOf(usual));
        m_stored.resize(std::max<size_t>(count, m_stored.size()), usual);
    }
    m_programCount = count;
}

int ProgramParameter::Affordable(int wanted, int present, size_t bytesEach)
{
    constexpr size_t kMostBytes = kLongestArray * sizeof(float);
    const int most = std::max<int>(present, kMostBytes / std::max<size_t>(bytesEach, 1));
    if (wanted > most && !std::exchange(m_hasSaidItIsFull, true))
        ShowMessage(Format("A parameter holds %zu MB at the most, in all its programs.", kMostBytes >> 20));
    return std::min(wanted, most);
}

void ProgramParameter::L2R_SetCurrentProg(int program, bool force, int)
{
    if (!IsStoredInPresets() || program < 0 || program >= m_programCount)
        return;
    TellChangeWatch(*this);
    const bool isFromRecord = std::exchange(m_isFromRecord, false);
    const bool isHeld = isFromRecord ? m_bLocked : program == m_program;
    m_program = program;
    if (isHeld && !force)
        return;
    m_value = m_stored[program];
    const ScopedValue restoring(m_restoring, true);
    SendValues(NewOwnId());
}

void ProgramParameter::L2R_SaveCurrentProg(int)
{
    if (IsStoredInPresets())
        m_stored[m_program] = m_value;
}

// What a file says

void ProgramParameter::SetStored(int program, const PresetValue& value)
{
    if (program >= 0 && program < m_programCount)
        Overwrite(m_stored[program], value);
}

void ProgramParameter::SetValue(const PresetValue& value)
{
    if (m_bApplying)
        return;
    const PresetValue kept = value; // Before Change may move what it refers to
    const ScopedValue restoring(m_restoring, true);
    const int id = NewOwnId();
    SendBeforeChange(id);
    Overwrite(m_value, kept);
    SendValues(id);
    SendAfterChange(id);
}

int ProgramParameter::ReadProgramCount(ArchiveReader& archive)
{
    const int count = archive.ReadI32();
    if (count < 0 || count > kMostPrograms)
        throw ArchiveError("A parameter has an impossible number of programs.");
    return count;
}

void ProgramParameter::SetLoadedPrograms(std::vector<PresetValue> stored)
{
    if (stored.empty())
        stored.push_back(m_value);
    m_stored = std::move(stored);
    m_programCount = m_stored.size();
    m_program = std::min(m_program, m_programCount - 1); // undo has a living one read its record
    m_isFromRecord = true;
    m_value = m_stored.front();
}

// Changes

int ProgramParameter::NewOwnId()
{
    const int id = NewTriggerId();
    m_trigger.Enter(id);
    return id;
}

void ProgramParameter::SetAndStore(PresetValue value)
{
    // After a load, a control may repeat the value before the manager has said which program it belongs to.
    if (!m_bLocked && value != m_value)
        m_stored[m_program] = value;
    m_value = std::move(value);
}

void ProgramParameter::FinishChange(int id, PresetValue value)
{
    SetAndStore(std::move(value));
    if (!m_bApplying) {
        const ScopedValue applying(m_bApplying, true);
        SendValues(id);
    }
    SendAfterChange(id);
}

void ProgramParameter::ReportChange(int id)
{
    if (m_bApplying || m_restoring || !IsAutomatable())
        return;
    const ScopedValue applying(m_bApplying, true);
    In(0).PresetChange(id, *this);
}

/// The host hears of it as of a change.
void ProgramParameter::SetRecording(int id, bool on)
{
    if (std::exchange(m_recording, on) != on)
        ReportChange(id);
}

void ProgramParameter::ChangeForHost(const std::function<PresetValue()>& fetch)
{
    if (m_bApplying || m_recording)
        return;
    const ScopedValue applying(m_bApplying, true);
    const auto automating = GetSynth().Automating();
    const int id = NewOwnId();
    SendBeforeChange(id);
    SetAndStore(fetch());
    SendValues(id);
    SendAfterChange(id);
}
