#pragma once

#include "engine/streams/input_rings.h"
#include "model/wiring/data_layout.h"
#include "platform/threads/ring.h"
#include "plugin/vst.h"

#include <string>

class CVSTPlugin;

/// How a hosted plug-in takes part in the sound. Generated code stores each sample in a ring and loads one from
/// another; before each buffer, the plug-in turns what was stored a buffer ago into what will be loaded now.
class VstStreams final : public BufferTask, public SoundMemory {
public:
    /// Throws LowMemoryFull.
    VstStreams(const StreamEngine& engine, CVSTPlugin& plugin);

    /// The audio connectors begin at these indexes.
    std::string GlueText(int firstInput, int firstOutput) const;

    /// For the next buffer. One that finds 64 waiting is lost.
    void QueueMidiEvent(const VstMidiEvent& event) { m_midi.Push(event); }
    /// Between two programs. A host is told of the delay, which must be constant then; any other device's buffers may
    /// have become shorter.
    void Restart(std::span<BufferTask* const> upstream);
    /// In samples, from the schematic's inputs to the plug-in's outputs, with that of plug-ins before it.
    int GetLatency() const { return m_latency; }

    void ProcessBuffer(int frames) noexcept override;
    void Empty() override;

private:
    static constexpr int kRingSize = InputRings::kFrames;
    static constexpr int kMostEvents = 64;
    using Channels = LowArray<std::array<float, kRingSize>>;

    void FlushMidiEvents() noexcept;

    const StreamEngine& m_engine;
    CVSTPlugin& m_plugin;
    Channels m_inputs, m_outputs;
    std::atomic<int> m_delay = 0; ///< the longest buffer so far
    int m_latency = 0;
    Ring<VstMidiEvent, kMostEvents> m_midi;

    // What the plug-in is handed.
    std::vector<float*> m_inputSlices, m_outputSlices;
    std::array<VstMidiEvent, kMostEvents> m_events;
    VstEventList<kMostEvents> m_eventList{};
};
