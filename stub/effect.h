#pragma once

#include "child.h"
#include "plugin/vst.h"

#include <mutex>

/// One instance of an exported plug-in, as its host sees it. What the host asks is answered from the shared memory;
/// what it orders is passed on to the child.
class Effect {
public:
    /// Null when the program can't be started. It ends with the host's command to close.
    static AEffect* Open(VstCall host);

private:
    enum class Output { Replace, Add };

    Effect(VstCall host, std::unique_ptr<Child> child);
    static Effect& Of(AEffect* effect) { return *static_cast<Effect*>(effect->object); }
    Child& GetChild() const { return *m_child.load(); }
    channel::Shared& Shared() const { return GetChild().Shared(); }

    // effect.cpp
    intptr_t Dispatch(vst::Command command, int index, intptr_t value, void* data, float number);
    intptr_t CanDo(std::string_view ability) const;
    intptr_t GetChunk(void** address);
    std::unique_ptr<Child> StartReplacement() const;
    bool Revive();
    void ReviveNowAndThen();
    void SetChunk(ByteSpan chunk);
    void KeepChunk(Bytes chunk);
    void SetProgramFromChunk(ByteSpan chunk);
    void SetProgram(intptr_t program);
    bool GetProgramName(int program, char* name) const;
    void SetParameter(int index, float value);
    /// Null for an index that there isn't.
    channel::Parameter* FindParameter(int index) const;
    void TellHostOfChanges();
    void TellHostOf(const channel::Change& change);
    intptr_t CallHost(vst::Query query, int index = 0, intptr_t value = 0, void* data = nullptr, float number = 0);

    // processing.cpp
    void TakeEvents(const VstEvents& events);
    void Process(float** inputs, float** outputs, int frames, Output mode);
    std::chrono::duration<double> GetLead(int frames);
    Transport AskForTransport();
    bool PlaySlice(float** inputs, int first, int frames, const Transport& transport,
                   std::chrono::nanoseconds patience);
    void CopySound(float** outputs, int first, int frames, Output mode) const;
    void SendEvents(int first, int frames);

    AEffect m_effect{};
    VstCall m_host;
    std::atomic<Child*> m_child;
    /// With those that have died: another thread of the host's may still be reading what they have left.
    std::vector<std::unique_ptr<Child>> m_children;
    const channel::Identity m_identity;
    ERect m_editorRect;
    Bytes m_chunk; ///< the latest that is known

    std::mutex m_reviving;
    std::atomic<Clock::time_point> m_lastRestart;
    std::atomic<intptr_t> m_editorParent = 0; ///< while the editor is open

    std::atomic<double> m_sampleRate = 44'100;
    std::atomic<int> m_blockSize = 0;
    std::atomic<Clock::time_point> m_lastCall; ///< for a block
    std::atomic_flag m_telling;
    std::atomic<int> m_parameterBeingTold = -1;
    int m_parameterHeld = -1; ///< belongs to the thread that is telling

    // The audio thread's.
    std::chrono::duration<double> m_lead{};
    MidiBlock m_midiOfBlock;
    MidiBlock m_midiToHandOver; ///< it piles up while the child is late, since no note-off may be lost
};
