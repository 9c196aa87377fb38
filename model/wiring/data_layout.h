#pragma once

#include "asm/units/var.h"
#include "platform/scope.h"
#include "platform/weak_ref.h"

#include <span>
#include <vector>

class CInst;
class CInstOutput;

/// Takes the values of controls into the data that running code reads.
class ControlSink : public Watchable {
public:
    /// Into all four lanes, without waiting for the audio thread.
    virtual void SetFloatAtOffset(int offset, float value) = 0;

protected:
    ~ControlSink() = default;
};

/// Work that a stream component does once a buffer, on the audio thread, before that buffer's code runs.
class BufferTask {
public:
    static constexpr int kMostFrames = 4096;
    virtual void ProcessBuffer(int frames) noexcept = 0;

protected:
    ~BufferTask() = default;
};

/// What a component's code keeps outside the data block, such as a delay line.
class SoundMemory {
public:
    /// The sound starts, or the component joins it.
    virtual void Empty() = 0;

protected:
    ~SoundMemory() = default;
};

/// A component whose code writes to an address that it reads from a cell: that of a mem. All others only read there.
class Recorder {
public:
    /// Whether no voice reads that memory. The audio thread asks, with the engine lock held.
    virtual bool RecordsAlone() const noexcept = 0;

protected:
    ~Recorder() = default;
};

/// The plan of a data block, as one allocation pass draws it up: a slot for every stream, variable and control.
class DataLayout {
public:
    /// How a slot's bytes belong to the four lanes.
    enum class Shape : uint8_t {
        Vectors,  ///< 4 bytes each, in every 16
        Integers, ///< as Vectors, but never floats
        Doubles,  ///< 8 bytes each, in every 32
        Frame,    ///< the addresses of four lane buffers, then the buffers
        Given,    ///< as Vectors, but written from outside the code, so that nothing in it is worth keeping
    };

    struct Slot {
        const CInst* owner;
        int offset;
        int size;
        Shape shape;
        size_t code; ///< the number of the component's code: another code means something else by the same bytes

        bool operator==(const Slot&) const = default;
    };

    /// Before it lies the head of the data block, which is the engine's own.
    static constexpr int kFirstOffset = 4192;
    static constexpr int kLargestSize = 1 << 30;
    /// In links. The later passes go as deep as this one, and must not be cut short by the stack.
    static constexpr int kLongestChain = 4000;

    /// Answers the offset.
    int Allocate(const CInst& owner, int size = kVectorBytes, Shape shape = Shape::Vectors, size_t code = 0);
    /// A slot for a Float, Int or Boolean output. It has no code: it writes its value there whenever it changes.
    int AllocateControl(CInstOutput& output);
    /// A component enters its task after its sources have had their turn, so tasks run upstream first.
    void AddBufferTask(BufferTask& task) { m_bufferTasks.push_back(&task); }
    void AddMemory(const CInst& owner, SoundMemory& memory) { m_memories.emplace_back(&owner, &memory); }
    void AddRecorder(const Recorder& recorder) { m_recorders.push_back(&recorder); }
    /// A slot in which an oscillator keeps its phase, from 0 to 1.
    void AddPhase(int offset) { m_phases.push_back(offset); }

    /// For a component whose memory the code may name, whether it has a slot or not.
    void AddComponent(const CInst& component);
    /// For a component with starting values, after its sources.
    void AddStarter(CInst& component) { m_starters.push_back(&component); }

    /// The voices' sections come first. What is met only after them runs in the mono section.
    void BeginMono() { m_isMono = true; }
    bool IsMono() const { return m_isMono; }

    /// Held while the pass is upstream of an input.
    ScopedValue<int> StepUpstream();
    /// False once the block has grown too large or a chain too long. Nothing may be compiled for it then.
    bool IsComplete() const { return m_complete; }

    int Size() const { return m_size; }
    /// By rising offset.
    std::span<const Slot> Slots() const { return m_slots; }
    std::span<BufferTask* const> BufferTasks() const { return m_bufferTasks; }
    std::span<const std::pair<const CInst*, SoundMemory*>> Memories() const { return m_memories; }
    std::span<const Recorder* const> Recorders() const { return m_recorders; }
    std::span<const int> Phases() const { return m_phases; }

    /// All that the pass has met, some more than once.
    std::span<const CInst* const> Components() const { return m_components; }
    /// Each once, sources first.
    std::span<CInst* const> Starters() const { return m_starters; }

    std::vector<int> ControlOffsets() const;
    /// Has every control of this plan write to the sink: now, and at each trigger for as long as both live. It must be
    /// called before the schematic changes again, and may be called twice.
    void FeedControlsTo(ControlSink& sink) const;

private:
    std::vector<Slot> m_slots;
    std::vector<const CInst*> m_components;
    std::vector<CInst*> m_starters;
    std::vector<std::pair<CInstOutput*, int>> m_controls;
    std::vector<BufferTask*> m_bufferTasks;
    std::vector<std::pair<const CInst*, SoundMemory*>> m_memories;
    std::vector<const Recorder*> m_recorders;
    std::vector<int> m_phases;
    int m_size = kFirstOffset;
    int m_depth = 0;
    bool m_complete = true;
    bool m_isMono = false;
};
