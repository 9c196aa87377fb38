#include "components/io/presets/preset_manager.h"

#include "components/io/presets/in_silence.h"
#include "model/file/record_context.h"
#include "model/host.h"
#include "model/module/module.h"
#include "model/presets/preset_managers.h"
#include "platform/files/archive.h"
#include "platform/text/encoding.h"
#include "platform/text/text.h"

namespace {

constexpr int kNone = CInstPresetBase::kNone;

bool IsProgramCount(int count)
{
    return count >= 1 && count <= ProgramParameter::kMostPrograms;
}

std::string NameByNumber(int program)
{
    return Format("Program %d", program + 1);
}

/// By their orders, then by their names. Those without an order come first, but for the studio last.
void SortForHost(std::vector<ProgramParameter*>& parameters)
{
    std::ranges::stable_sort(parameters, {}, [](ProgramParameter* parameter) {
        const int order = parameter->GetOrder();
        return std::tuple(order == kNone && IsHostStudioMode(), order, parameter->GetParamName(kNone));
    });
}

} // namespace

CInstPresetManager* CInstPresetManager::Of(const CInstCustom& module)
{
    return static_cast<CInstPresetManager*>(module.GetPresetComponent());
}

CInstPresetManager::CInstPresetManager(const Placement& placement) : CInst(placement), m_names{NameByNumber(0)} {}

// Programs

void CInstPresetManager::SetProgramCount(int count)
{
    if (!IsProgramCount(count) || count == m_programCount)
        return;
    if (count > m_programCount || count > std::ssize(m_names))
        m_names.resize(count);
    m_programCount = count;
    for (int program = 0; program < count; ++program)
        m_names[program] = GetProgramName(program);

    Out(kPresets).SetNProgs(count);
    if (!IsProgram(m_program))
        SetCurrentProgram(count - 1);
    for (const int out : {kProgramOut, kNameOut, kNamesOut})
        Send(out);
    NotifyHostProgramsChanged();
}

void CInstPresetManager::SetCurrentProgram(int program)
{
    if (!IsProgram(program))
        return;
    InSilence(GetSynth(), [&] {
        m_program = program;
        Send(kBeforeChange);
        Out(kPresets).SetCurrentProg(program, true);
        for (const int out : {kProgramOut, kNameOut, kAfterChange})
            Send(out);
    });
    NotifyHostProgramsChanged();
}

void CInstPresetManager::SetLock(int id)
{
    const bool locked = In(kLock).GetBoolean(id);
    if (m_locked && !locked) // what is heard goes into the program
        SaveCurrentProgram(id);
    Out(kPresets).SetLock(locked);
    m_locked = locked;
}

void CInstPresetManager::SaveCurrentProgram(int id)
{
    Out(kPresets).SaveCurrentProg();
    if (In(kName).IsLinked())
        Rename(m_program, In(kName).GetString(id));
}

// Their names

std::string CInstPresetManager::GetProgramName(int program) const
{
    if (!IsProgram(program))
        return {};
    const std::string name = GetGivenName(program);
    return name.empty() ? NameByNumber(program) : name;
}

void CInstPresetManager::SetProgramName(int program, std::string name)
{
    if (IsProgram(program))
        Rename(program, std::string(CutBetweenCharacters(name, kLongestName)));
}

void CInstPresetManager::Rename(int program, std::string name)
{
    if (name == GetGivenName(program))
        return;
    StringArray names = m_names;
    names.resize(std::max<size_t>(names.size(), program + 1));
    names[program] = std::move(name);
    RenameAll(names);
}

void CInstPresetManager::RenameAll(const StringArray& names)
{
    m_names.resize(std::max(m_names.size(), names.size()));
    std::ranges::copy(names, m_names.begin());
    Send(kNameOut);
    Send(kNamesOut);
    NotifyHostProgramsChanged();
}

// The schematic

void CInstPresetManager::L2R_Trigger(int id, int in)
{
    if (!(in == kSave ? m_saveTrigger : m_trigger).Enter(id))
        return;
    if (in == kLock)
        return SetLock(id);
    if (in == kSave)
        return SaveCurrentProgram(id);
    if (!In(in).IsLinked())
        return;
    switch (in) {
    case kCount: return SetProgramCount(In(kCount).GetInt(id));
    case kName: return SetProgramName(m_program, In(kName).GetString(id));
    case kNames: return RenameAll(SplitString(In(kNames).GetString(id), ",", TrailingSpace::Drop));
    case kProgram:
        if (const int program = In(kProgram).GetInt(id); IsProgram(program) && program != m_program)
            return SetCurrentProgram(program);
        return NotifyHostProgramsChanged();
    }
}

void CInstPresetManager::Send(int out)
{
    const int id = NewTriggerId();
    m_trigger.Enter(id);
    Out(out).SendTrigger(id);
}

std::string CInstPresetManager::R2L_GetString(int, CInstReference*, int out)
{
    if (out == kPresets)
        return Format("PRESET prog=%d/%d total=%d", m_program, m_programCount - 1, m_programCount);
    if (out == kNameOut)
        return GetGivenName(m_program);
    StringArray names;
    for (int program = 0; out == kNamesOut && program < m_programCount; ++program)
        names.push_back(GetProgramName(program));
    return JoinTexts(names);
}

void CInstPresetManager::OnOutputLinksChanged(int)
{
    Out(kPresets).SetNProgs(m_programCount);
    Out(kPresets).SetLock(m_locked);
}

void CInstPresetManager::Refresh()
{
    if (const int count = In(kCount).GetInt(NewTriggerId()); m_programCount == 1 && IsProgramCount(count))
        m_programCount = count;
    Out(kPresets).SetNProgs(m_programCount);
    Out(kPresets).SetLock(m_locked); // for those that were linked further down, or into a module

    const int program = In(kProgram).GetInt(NewTriggerId());
    if (IsProgram(program))
        m_program = program;
    else if (GetSynth().IsLoading())
        m_program = FindHeardProgram(std::clamp(program, 0, m_programCount - 1));
    Out(kPresets).SetCurrentProg(m_program, false);
}

int CInstPresetManager::FindHeardProgram(int otherwise) const
{
    std::vector<ProgramParameter*> parameters = ProgramParameter::Below(Out(kPresets));
    std::erase_if(parameters, [](ProgramParameter* parameter) { return !parameter->IsStoredInPresets(); });
    const auto countHeard = [&](int program) {
        return std::ranges::count_if(parameters, [program](const ProgramParameter* parameter) {
            return program < parameter->GetProgramCount() && parameter->GetStored(program) == parameter->GetValue();
        });
    };
    const int found = std::ranges::max(std::views::iota(0, m_programCount), {}, countHeard);
    return countHeard(found) > countHeard(otherwise) ? found : otherwise;
}

// The host

void CInstPresetManager::CollectParameters()
{
    for (const auto& parameter : std::exchange(m_automation, {}))
        if (parameter)
            parameter->SetFirstIndex(kNone);

    std::vector<ProgramParameter*> parameters = ProgramParameter::Below(Out(kPresets));
    std::erase_if(parameters, [](ProgramParameter* parameter) { return !parameter->IsAutomatable(); });
    SortForHost(parameters);
    for (ProgramParameter* parameter : parameters) {
        parameter->SetFirstIndex(GetParameterCount());
        m_automation.insert(m_automation.end(), parameter->GetEntryCount(), parameter);
    }
}

CInstPresetBase* CInstPresetManager::GetParameter(int index) const
{
    ProgramParameter* parameter = index >= 0 && index < GetParameterCount() ? m_automation[index].Get() : nullptr;
    return parameter && parameter->IsLive() ? parameter : nullptr;
}

int CInstPresetManager::CountAutomatableParameters()
{
    int count = 0;
    for (ProgramParameter* parameter : ProgramParameter::Below(Out(kPresets)))
        count += parameter->IsAutomatable() ? parameter->GetEntryCount() : 0;
    return count;
}

void CInstPresetManager::R2L_PresetChange(int, CInst& changed, int)
{
    auto& parameter = static_cast<ProgramParameter&>(changed);
    if (const int index = parameter.GetParamIndex(); GetParameter(index) == &parameter)
        CurrentHost().OnParameterChange(index, parameter.GetParamValue(index), parameter.IsRecording());
}

void CInstPresetManager::NotifyHostProgramsChanged() const
{
    if (!GetSynth().IsClosing())
        CurrentHost().OnProgramsChanged();
}

// Life

void CInstPresetManager::Register()
{
    GetSynth().Service<PresetManagers>().Add(*this);
    NotifyHostProgramsChanged();
}

void CInstPresetManager::Unregister()
{
    GetSynth().Service<PresetManagers>().Remove(*this);
    NotifyHostProgramsChanged();
}

void CInstPresetManager::SaveExtra(ArchiveWriter& archive)
{
    const int names = std::min<int>(m_programCount, m_names.size());
    archive.WriteI32(names);
    for (int program = 0; program < names; ++program)
        archive.WriteText(m_names[program]);
    archive.WriteBool(m_locked);
    archive.WriteI32(m_programCount);
    if (IsFor(RecordContext::Purpose::Undo, archive))
        archive.WriteI32(m_program);
}

void CInstPresetManager::LoadExtra(ArchiveReader& archive, int version)
{
    constexpr int kVersionWithLock = 24, kVersionWithCount = 64;

    m_names.resize(archive.ReadCount(1));
    std::ranges::generate(m_names, [&] { return archive.ReadText(); });
    if (version >= kVersionWithLock)
        m_locked = archive.ReadBool();
    if (const int count = version >= kVersionWithCount ? archive.ReadI32() : 1; IsProgramCount(count))
        m_programCount = count;
    if (IsFor(RecordContext::Purpose::Undo, archive)) {
        m_program = archive.ReadI32();
        Out(kPresets).SetNProgs(m_programCount);
        Out(kPresets).SetCurrentProg(m_program, false);
    }
}
