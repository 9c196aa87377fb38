#include "engine/streams/stream_engine.h"

#include "engine/streams/poly/poly_source.h"
#include "engine/streams/poly/poly_to_mono.h"
#include "engine/streams/program/fast_code.h"
#include "engine/streams/program/stream_compiler.h"
#include "engine/streams/stream_component.h"
#include "model/host.h"
#include "model/module/module.h"
#include "model/presets/preset_managers.h"
#include "platform/messages.h"

StreamEngine::StreamEngine(CSynth& synth) : m_synth(synth) {}

StreamEngine::~StreamEngine() = default;

// ---- Compiling ------------------------------------------------------------------------------------------------------

void StreamEngine::OnCompile()
{
    m_compiles.Add(std::exchange(m_next, {.readControls = true}));
}

void StreamEngine::ReLink(int id, Rerouted section)
{
    const bool isDone = m_lastReLink == std::pair(id, section) || m_lastReLink == std::pair(id, Rerouted::MonoSection);
    if ((!m_program && !m_compiles.IsCompiling()) || isDone)
        return;
    const CompileOrder order{.runInitCode = section == Rerouted::MonoSection};
    if (m_synth.IsLoading()) {
        m_next |= order;
        m_synth.Compile(); // once all is in place
    } else {
        m_compiles.Add(order);
    }
    // Noted last, since the listing may have set off another relink, which makes the components forget this pass. Were
    // it forgotten here too, it would come back by each way that there is, and set off the next.
    m_lastReLink = {id, section};
}

void StreamEngine::Compile(CompileOrder order)
{
    if (m_synth.IsAtRest() || (!m_runningOutput && !PlaysInStudio() && !m_synth.IsPlayer()))
        return Install(nullptr);
    try {
        StreamCompiler compiler(*this);
        if (m_program && !order.startAnew && compiler.KeepsDataOf(*m_program))
            Rewrite(compiler, order);
        else
            Install(compiler.Compile(order.startAnew ? nullptr : m_program.get()), order.runInitCode);
    } catch (const std::exception& refusal) {
        ShowMessage(std::string("CSynth::Compile> error: ") + refusal.what());
        Install(nullptr);
    }
}

/// Only the code is new, so all sound goes on.
void StreamEngine::Rewrite(StreamCompiler& compiler, CompileOrder order)
{
    const std::shared_ptr program = m_program; // the engine may let go of it meanwhile
    std::optional<ProgramCode> code = compiler.WriteCode(*program, CompileOccasion::ReLink);
    if (!code)
        return Install(nullptr);
    if (order.readControls)
        program->ReadControls();

    std::unique_ptr<FastCode> outdated;
    const std::scoped_lock lock(m_synth.EngineLock());
    program->SwapCode(*code);
    program->SwapFastCode(outdated);
    if (order.runInitCode)
        ReportEndless(program->RunInitCode());
}

/// The init code runs once: after a relink also on the data that goes on, which may be of code that is new there.
void StreamEngine::Install(std::shared_ptr<StreamProgram> program, bool runInitCode)
{
    if (program && !runInitCode)
        ReportEndless(program->RunInitCode());
    {
        const std::scoped_lock lock(m_synth.EngineLock());
        m_firstSampleCount = PlaysInStudio() ? GetSampleCount() : 0;
        if (program && !program->Follow(m_program.get()))
            program->SetSampleCount(m_firstSampleCount);
        if (program && runInitCode)
            ReportEndless(program->RunInitCode());
        std::swap(m_program, program);
        if (m_runningOutput)
            m_runningOutput->CountCompile();
    }
    if (program) {
        ReportEnded(program->FreeLanes(VoiceBank::Which::All));
        ReportRemoved(program->GetSoundProcess());
    }
}

void StreamEngine::FinishCompile()
{
    LeaveOutTheEndless(); // before another compile runs the same initialisation code
    m_polySources.ForEach([](CInstPolySource& source) { source.ReleaseLostVoices(); });
    CollectEndedVoices();
    Translate();
    AnnounceListings();
}

/// The plain code plays meanwhile, so an edit is heard at once.
void StreamEngine::Translate()
{
    if (!m_program || m_program->GetFastCode())
        return;
    std::unique_ptr<FastCode> code = FastCode::TryToMake(*m_program);
    const std::scoped_lock lock(m_synth.EngineLock());
    m_program->SwapFastCode(code);
}

void StreamEngine::RestoreLayout()
{
    if (const std::shared_ptr program = m_program; program && !StreamCompiler(*this).KeepsDataOf(*program))
        m_synth.Compile();
}

bool StreamEngine::PlaysAnyOf(std::span<const CInst* const> components) const
{
    const std::set asked(components.begin(), components.end());
    return m_program && std::ranges::any_of(m_program->Components(), [&](auto* own) { return asked.contains(own); });
}

void StreamEngine::AnnounceListings()
{
    static bool underWay = false; // a listing that sets off a compile would else do so for ever
    const bool wasListed = std::exchange(m_isListed, m_program != nullptr);
    if (underWay || (!wasListed && !m_isListed))
        return;
    const ScopedValue announcing(underWay, true);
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

void StreamEngine::RefreshEngine()
{
    m_synth.Compile();
    if (IsSuspended())
        return;
    m_synth.Service<PresetManagers>().RefreshAll();
    m_synth.Root().UpdatePresetTable();
}

// ---- Running --------------------------------------------------------------------------------------------------------

void StreamEngine::SetRunningOutput(SoundOutput* output)
{
    m_runningOutput = output;
    if (!output)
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
    m_compiles.Close();
    if (m_program)
        ReportEnded(m_program->FreeLanes(VoiceBank::Which::All));
}

void StreamEngine::ResumeEngine()
{
    if (m_compiles.IsWaiting()) // what was compiled before must not be heard again
        Install(nullptr);
    {
        const std::scoped_lock lock(m_synth.EngineLock());
        --m_suspensions;
    }
    m_compiles.Open();
    if (!IsSuspended())
        CurrentHost().OnResume();
}

void StreamEngine::HandleNaNs()
{
    const std::shared_ptr program = m_program;
    if (!program)
        return;
    const CInst* source = nullptr;
    {
        const std::scoped_lock lock(m_synth.EngineLock());
        program->EndVoicesWithNaNs();
        program->ClearMasksInFilters();
        source = program->TakeSourceOfNaNs();
    }
    m_lanesToFree = true;
    CollectEndedVoices();
    if (source && m_toldOfNaNs.insert(source).second)
        ShowMessage(
            "\"" + source->GetName() +
            "\" has given a sample that is NaN or infinite, or was given one. It starts anew whenever that happens.");
}

void StreamEngine::ReportEndless(LoopNumber loop) noexcept
{
    if (loop == 0)
        return;
    m_endless = loop;
    m_neverEnds.Ring();
}

void StreamEngine::LeaveOutTheEndless()
{
    const LoopNumber loop = m_endless.exchange(0);
    if (loop == 0)
        return;
    bool isFound = false;
    m_synth.Root().ForEachModule([&](const CInstCustom& module) {
        for (const auto& inst : module.Insts())
            if (auto* component = dynamic_cast<CInstDynBase2*>(inst.get()); component && !isFound)
                isFound = component->LeaveOut(loop);
    });
    if (isFound)
        m_synth.Compile();
    else if (m_program && m_program->IsStuck())
        ShowMessage("There is a loop in the streams that never ends. They are silent until you change something.");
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
    if (!m_endedVoices.empty())
        TellAllocators(std::exchange(m_endedVoices, {}));
    for (const WeakRef<CInstDynBase2>& user : std::exchange(m_usersToTell, {}))
        if (user)
            user->RemoveSoundProcess();
}

/// An allocator may feed several layers, and a voice lasts until it has ended in all of them.
void StreamEngine::TellAllocators(const std::vector<VoiceEvent>& ended) const
{
    std::set<std::pair<const CInst*, int>> sounding;
    for (const CInstPolySource* source : m_polySources.Members())
        for (const VoiceLane lane : source->UsedLanes())
            sounding.emplace(lane.GetVoice().source.Get(), lane.GetVoice().tag);
    for (const VoiceEvent& voice : ended)
        if (voice.source && !sounding.contains({voice.source.Get(), voice.tag}))
            voice.source->InitVoiceRecord(voice.tag);
}
