#include "engine/streams/stream_engine.h"

#include "engine/streams/poly_to_mono.h"
#include "engine/streams/stream_compiler.h"
#include "engine/streams/stream_component.h"
#include "model/host.h"
#include "model/module/module.h"
#include "model/wireless/matching.h"
#include "platform/messages.h"

namespace {

void RefreshComponents(const CInstCustom& module)
{
    for (size_t i = 0; i < module.Insts().size(); ++i) // one may add or remove another
        if (CInst& child = *module.Insts()[i]; !child.AsModule())
            child.OnModuleLoaded();
}

} // namespace

StreamEngine::StreamEngine(CSynth& synth) : m_synth(synth) {}

StreamEngine::~StreamEngine() = default;

// ---- Compiling ------------------------------------------------------------------------------------------------------

void StreamEngine::OnCompile()
{
    m_compileWanted = true;
    if (IsSuspended() || m_compiling)
        return;
    {
        const ScopedValue compiling(m_compiling, true);
        m_compileWanted = false;
        Install(BuildProgram());
    }
    if (m_compileWanted) // a component that was asked for a value has changed its code
        return OnCompile();
    CollectEndedVoices();
    AnnounceListings();
}

std::unique_ptr<StreamProgram> StreamEngine::BuildProgram()
{
    if (!m_runningOutput && !PlaysInStudio() && !IsApplicationMode())
        return nullptr;
    try {
        return StreamCompiler(*this).Compile();
    } catch (const std::exception& refusal) {
        ShowMessage(std::string("CSynth::Compile> error: ") + refusal.what());
        return nullptr;
    }
}

void StreamEngine::Install(std::unique_ptr<StreamProgram> program)
{
    {
        const std::scoped_lock lock(m_synth.EngineLock());
        m_firstSampleCount = PlaysInStudio() ? GetSampleCount() : 0;
        if (program)
            program->SetSampleCount(m_firstSampleCount);
        std::swap(m_program, program);
        if (m_runningOutput)
            m_runningOutput->CountCompile();
    }
    if (program) {
        ReportEnded(program->FreeLanes(VoiceBank::Which::All));
        ReportRemoved(program->GetSoundProcess());
    }
}

void StreamEngine::ReLink(int id, Rerouted section)
{
    if (!m_program || std::exchange(m_lastReLink, {id, section}) == std::pair(id, section))
        return;
    StreamCompiler compiler(*this);
    if (IsSuspended() || m_compiling || !compiler.RestoreLayout(*m_program))
        return m_synth.Compile();

    std::optional<ProgramCode> code = compiler.ReLink(*m_program);
    if (code) {
        const std::scoped_lock lock(m_synth.EngineLock());
        m_program->SwapCode(*code);
        if (section == Rerouted::MonoSection)
            m_program->RunInitCode();
    } else {
        Install(nullptr);
    }
    AnnounceListings();
}

void StreamEngine::RestoreLayout()
{
    if (m_program && !StreamCompiler(*this).RestoreLayout(*m_program))
        m_synth.Compile();
}

void StreamEngine::AnnounceListings()
{
    m_polyToMonos.ForEach([](CInstPolyToMono& polyToMono) { polyToMono.AnnounceListing(); });
    if (const std::vector<SoundOutput*> sinks = Sinks(); !sinks.empty())
        sinks.front()->AnnounceListing();
}

void StreamEngine::OnDeleting()
{
    const auto isOutdated = [this] { return m_program && m_program->HasLostAComponent(); };
    if (isOutdated())
        m_synth.Compile();
    if (isOutdated()) // the compile has to wait, and the deletion won't
        Install(nullptr);
}

void StreamEngine::OnClosing()
{
    Install(nullptr);
}

void StreamEngine::RefreshEngine(Refresh refresh)
{
    if (refresh.relinkWireless)
        RelinkAllWireless(m_synth);
    if (refresh.resetVoices)
        m_synth.ResetVoices();
    if (refresh.refreshComponents && !IsSuspended())
        RefreshComponents(m_synth.GetCurrentModule());
}

// ---- Running --------------------------------------------------------------------------------------------------------

void StreamEngine::SetRunningOutput(SoundOutput* output)
{
    if (std::exchange(m_runningOutput, output) != output)
        Install(nullptr);
}

std::vector<SoundOutput*> StreamEngine::Sinks() const
{
    if (PlaysInStudio())
        return {m_studioOutputs.Members().back()};
    return m_runningOutput ? std::vector{m_runningOutput} : m_pluginOutputs.Members();
}

bool StreamEngine::UpdateSampleRate(int rate)
{
    const bool isNew = rate != m_synth.GetSampleRate();
    if (isNew)
        m_synth.SetSampleRate(rate);
    return isNew;
}

void StreamEngine::ResetCpuLoad()
{
    const std::scoped_lock lock(m_synth.EngineLock());
    m_cpuLoad.Reset();
}

int32_t StreamEngine::GetSampleCount() const
{
    return m_program ? m_program->GetSampleCount() : m_firstSampleCount;
}

void StreamEngine::SuspendEngine()
{
    if (!IsSuspended())
        CurrentHost().OnSuspend();
    {
        const std::scoped_lock lock(m_synth.EngineLock());
        ++m_suspensions;
    }
    if (m_program)
        ReportEnded(m_program->FreeLanes(VoiceBank::Which::All));
}

void StreamEngine::ResumeEngine()
{
    if (m_compileWanted) // what was compiled before must not be heard again
        Install(nullptr);
    {
        const std::scoped_lock lock(m_synth.EngineLock());
        --m_suspensions;
    }
    if (m_compileWanted)
        m_synth.Compile();
    if (!IsSuspended())
        CurrentHost().OnResume();
}

// ---- Voices ---------------------------------------------------------------------------------------------------------

void StreamEngine::ReportEnded(const std::vector<VoiceEvent>& voices)
{
    if (voices.empty())
        return;
    m_endedVoices.insert(m_endedVoices.end(), voices.begin(), voices.end());
    m_voiceEnded.Ring();
}

void StreamEngine::ReportRemoved(const CSoundProcess& process)
{
    if (process.Users().empty())
        return;
    std::ranges::copy(process.Users(), std::back_inserter(m_usersToTell));
    m_voiceEnded.Ring();
}

void StreamEngine::CollectEndedVoices()
{
    if (m_lanesToFree.exchange(false) && m_program)
        std::ranges::copy(m_program->FreeLanes(VoiceBank::Which::Finished), std::back_inserter(m_endedVoices));
    for (const VoiceEvent& voice : std::exchange(m_endedVoices, {}))
        if (voice.source)
            voice.source->InitVoiceRecord(voice.tag);
    for (const WeakRef<CInstDynBase2>& user : std::exchange(m_usersToTell, {}))
        if (user)
            user->RemoveSoundProcess();
}
