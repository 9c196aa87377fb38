#include "app/plugin/shared_presets.h"

#include "components/io/presets/preset_manager.h"
#include "model/synth.h"

SharedPresets::SharedPresets(channel::Shared& shared, CSynth& synth)
    : m_shared(shared), m_manager(CInstPresetManager::Of(synth.Root()))
{
    shared.identity.programs = m_manager ? std::min(m_manager->GetProgramCount(), channel::kMostPrograms) : 1;
    shared.identity.parameters = m_manager ? std::min(m_manager->GetParameterCount(), channel::kMostParameters) : 0;
    Publish();
}

void SharedPresets::ApplyChanges()
{
    m_shared.fromHost.Drain([this](channel::Change change) {
        if (!m_manager)
            return;
        if (change.parameter == channel::Change::kProgram) {
            if (change.value != m_manager->GetCurrentProgram()) // or it would cut the sound for nothing
                m_manager->SetCurrentProgram(change.value);
        } else if (CInstPresetBase* parameter = m_manager->GetParameter(change.parameter)) {
            parameter->SetParamValue(change.parameter, change.value);
            m_changesApplied[change.parameter] = change.number;
            m_staleParameters.insert(change.parameter);
        }
        Publish(); // before the stub sees that this change is done with
    });
}

void SharedPresets::NameProgram(std::string name)
{
    if (m_manager)
        m_manager->SetProgramName(m_manager->GetCurrentProgram(), std::move(name));
    m_allIsStale = true;
}

Bytes SharedPresets::SaveChunk() const
{
    return m_manager ? m_manager->SaveChunk() : Bytes();
}

bool SharedPresets::Load(ByteSpan chunk, bool (CInstPresetManager::*load)(ByteSpan))
{
    m_allIsStale = true;
    return m_manager && (m_manager.Get()->*load)(chunk);
}

void SharedPresets::ReportChange(const channel::Change& change)
{
    PublishParameter(change.parameter); // first: the host may ask for the value as soon as it hears of it
    m_shared.toHost.Push(change);
    m_staleParameters.insert(change.parameter); // its text may be about to follow
    m_bell.Ring();
}

void SharedPresets::ReportAll()
{
    m_allIsStale = true;
    m_bell.Ring();
}

void SharedPresets::Publish()
{
    if (!m_manager)
        return;
    for (const int index : std::exchange(m_staleParameters, {}))
        PublishParameter(index);
    if (!std::exchange(m_allIsStale, false))
        return;
    for (int index = 0; index < m_shared.identity.parameters; ++index)
        PublishParameter(index);
    for (int program = 0; program < m_shared.identity.programs; ++program)
        m_shared.programNames[program] = m_manager->GetProgramName(program);
    m_shared.currentProgram = m_manager->GetCurrentProgram();
    m_shared.programsChanged = true;
}

void SharedPresets::PublishParameter(int index)
{
    CInstPresetBase* parameter = m_manager ? m_manager->GetParameter(index) : nullptr;
    if (!parameter || index >= m_shared.identity.parameters)
        return;
    channel::Parameter& shown = m_shared.parameters[index];
    if (auto setting = shown.setting.load(); setting.changes == m_changesApplied[index])
        shown.setting.compare_exchange_strong(setting, {parameter->GetParamValue(index), setting.changes});
    shown.name = parameter->GetParamName(index);
    shown.display = parameter->GetParamDisplay(index);
    shown.label = parameter->GetParamLabel(index);
}
