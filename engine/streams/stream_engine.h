#pragma once

#include "asm/running/loop_watch.h"
#include "engine/streams/compile_queue.h"
#include "engine/streams/cpu_load.h"
#include "model/messages/voice_event.h"
#include "model/roster.h"
#include "model/synth.h"
#include "platform/threads/ui_thread.h"

#include <set>
#include <span>

class CInstDynBase2;
class CInstPolySource;
class CInstPolyToMono;
class CSoundProcess;
class SoundOutput;
class StreamCompiler;
class StreamProgram;

/// The sound of one schematic: it keeps the program that runs, and replaces it when the schematic changes.
///
/// Two threads meet here, by three rules:
///  - The audio thread renders, and allocates and frees nothing: see audio_thread.cpp.
///  - The user-interface thread builds what is new beforehand, holds the engine lock only to swap it in, and frees what
///    is old afterwards. Controls take no lock at all.
///  - No component is destroyed while running code may name it: a program that does is replaced first.
class StreamEngine final : public SynthService {
public:
    explicit StreamEngine(CSynth& synth);
    ~StreamEngine() override;

    CSynth& GetSynth() const { return m_synth; }

    /// One buffer, on the audio thread, with the engine lock held. Fills every channel, with silence if nothing runs.
    void Render(std::span<float* const> channels, int frames) noexcept;
    /// Render's two halves, for callers that split a buffer at events. Voices still end only at the end of the whole
    /// buffer. The first answers whether anything ran.
    bool RenderSamples(std::span<float* const> channels, int frames) noexcept;
    void EndBuffer() noexcept;

    // The components that take part; each joins in its Register

    Roster<CInstPolySource>& PolySources() { return m_polySources; }
    Roster<CInstPolyToMono>& PolyToMonos() { return m_polyToMonos; }
    /// The sinks that nothing downstream asks for.
    Roster<CInstDynBase2>& Probes() { return m_probes; }

    // Where the sound goes

    /// The output whose device runs, or null. After another one, the old program plays until the next compile.
    void SetRunningOutput(SoundOutput* output);
    SoundOutput* GetRunningOutput() const { return m_runningOutput; }
    /// A host's channels. Each joins in its Register.
    Roster<SoundOutput>& StudioOutputs() { return m_studioOutputs; }
    Roster<SoundOutput>& PluginOutputs() { return m_pluginOutputs; }
    /// Their inputs, in a row, are the channels of Render: the device's if one runs, else the studio's latest output,
    /// else all of a plug-in's.
    std::vector<SoundOutput*> Sinks() const;
    /// Tells the components, if the rate is a new one; answers whether it was.
    bool UpdateSampleRate(int rate);

    float GetCpuLoad() const { return m_cpuLoad.Percent(); }
    void ResetCpuLoad();

    // The program

    /// Null while nothing is compiled. It lasts until the next compile that finds other streams.
    StreamProgram* GetProgram() const { return m_program.get(); }
    /// Counts from where the sound last started anew; in the studio, from the first time.
    int32_t GetSampleCount() const;

    enum class Rerouted { PolySection, MonoSection };
    /// A selector has switched. A mono section then runs its init code again.
    void ReLink(int id, Rerouted section);
    /// Gives the components the offsets of the program again, after another allocation pass: see StreamCompiler.
    void RestoreLayout();
    bool PlaysAnyOf(std::span<const CInst* const> components) const;
    /// Makes the passes of another layout while the engine's own wait. False, and no call, in the middle of those.
    bool BetweenCompiles(const std::function<void()>& passes) { return m_compiles.DoBetween(passes); }

    /// After an edit that takes a compile. The presets may have other parameters now.
    void RefreshEngine();

    /// See EngineSuspension.
    bool IsSuspended() const { return m_suspensions > 0; }

    /// Whose code it is will be left out, so that all the rest goes on. For any thread; 0 is no loop.
    void ReportEndless(LoopNumber loop) noexcept;

    // Voices

    /// Frees the lanes that have finished and tells the allocators. This happens by itself when the event loop turns;
    /// an allocator calls it before it counts its voices.
    void CollectEndedVoices();
    /// For voices that end in another way: their allocators hear of it on the same occasion.
    void ReportEnded(const std::vector<VoiceEvent>& voices);
    /// So do the users of a process that goes.
    void ReportRemoved(const CSoundProcess& process);

private:
    friend class EngineSuspension;
    friend class JointCompile;

    void OnCompile() override;
    void OnResetVoices() override { m_next.startAnew = true; }
    void OnDeleting() override;
    void OnClosing() override;

    bool PlaysInStudio() const { return !m_runningOutput && !m_studioOutputs.IsEmpty(); }
    void Compile(CompileOrder order);
    void Rewrite(StreamCompiler& compiler, CompileOrder order);
    void Install(std::shared_ptr<StreamProgram> program, bool runInitCode = false);
    void FinishCompile();
    void HandleNaNs();
    void LeaveOutTheEndless();
    void Translate();
    void AnnounceListings();
    void TellAllocators(const std::vector<VoiceEvent>& ended) const;
    void SuspendEngine();
    void ResumeEngine();

    CSynth& m_synth;
    Roster<CInstPolySource> m_polySources;
    Roster<CInstPolyToMono> m_polyToMonos;
    Roster<CInstDynBase2> m_probes;
    Roster<SoundOutput> m_studioOutputs, m_pluginOutputs;
    SoundOutput* m_runningOutput = nullptr;
    int32_t m_firstSampleCount = 0; ///< of the next program

    // What Render reads changes under the engine lock.
    std::shared_ptr<StreamProgram> m_program;
    int m_suspensions = 0;
    CpuLoad m_cpuLoad;
    Doorbell m_voiceEnded{[this] { CollectEndedVoices(); }};
    std::atomic<bool> m_lanesToFree = false;
    Doorbell m_gaveNaNs{[this] { HandleNaNs(); }};
    std::atomic<LoopNumber> m_endless = 0;
    Doorbell m_neverEnds{[this] { LeaveOutTheEndless(); }};

    CompileQueue m_compiles{[this](CompileOrder order) { Compile(order); }, [this] { FinishCompile(); }};
    CompileOrder m_next{.readControls = true}; ///< for OnCompile
    bool m_isListed = false;                   ///< the listings are of code, and not of none
    std::pair<int, Rerouted> m_lastReLink{-1, {}};
    std::vector<VoiceEvent> m_endedVoices;
    std::set<const CInst*> m_toldOfNaNs; ///< components of which the user has heard
    std::vector<WeakRef<CInstDynBase2>> m_usersToTell;
};

inline StreamEngine& StreamsOf(CSynth& synth)
{
    return synth.Service<StreamEngine>();
}

/// Held while much is changed at once, as by a preset. It ends all voices; the sound is silent, nothing is redrawn, and
/// a compile that is asked for meanwhile happens once, at the end.
class [[nodiscard]] EngineSuspension {
public:
    explicit EngineSuspension(CSynth& synth) : m_engine(StreamsOf(synth)), m_busy(synth.Busy())
    {
        m_engine.SuspendEngine();
    }
    ~EngineSuspension() { m_engine.ResumeEngine(); }

private:
    StreamEngine& m_engine;
    ScopedValue<bool> m_busy;
};

/// Held while a relink is under way, for one compile at its end. The first sink would else have the streams compiled
/// before the last Bus Extract has found its channels.
class [[nodiscard]] JointCompile {
public:
    explicit JointCompile(CSynth& synth) : m_compiles(StreamsOf(synth).m_compiles) { m_compiles.Close(); }
    ~JointCompile() { m_compiles.Open(); }

private:
    CompileQueue& m_compiles;
};
