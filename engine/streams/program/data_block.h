#pragma once

#include "model/wiring/data_layout.h"
#include "platform/memory/low_memory.h"

#include <cstring>

/// The head of every data block, which the engine shares with the generated code. Each entry is one vector.
inline constexpr int32_t kUnlinkedOffset = 0;          ///< zeros: what an input without links reads
inline constexpr int32_t kGateOffset = 4112;           ///< all ones while the lane's key is down
inline constexpr int32_t kTriggerCounterOffset = 4128; ///< a float: 1 at the voice's start, one more at each attack
inline constexpr int32_t kStartSampleOffset = 4144;    ///< the output's sample counter at the latest attack
inline constexpr int32_t kSamplePositionOffset = 4160;
inline constexpr int32_t kLaneMaskOffset = 4176; ///< all ones while the lane is heard
static_assert(kLaneMaskOffset + kVectorBytes == DataLayout::kFirstOffset);

inline constexpr int32_t kAllOnes = -1;

/// A Frame slot: the four addresses, then the samples of lane 0, 1, 2 and 3.
inline constexpr int kFrameSamples = 256;
inline constexpr int32_t kFrameLaneBytes = kFrameSamples * sizeof(float);
inline constexpr int32_t kFrameBytes = kVectorBytes + kLaneCount * kFrameLaneBytes;

/// The memory in which compiled code keeps all it has; the code finds it in EBP. It starts as zeros.
///
/// A write to a slot that isn't in the block does nothing: a voice's block ends behind the poly sections, and a
/// variable that was never placed has the offset -1.
class DataBlock {
public:
    /// Ends behind the last slot. The gaps between them are never copied, and large ones take no memory.
    /// Throws LowMemoryFull.
    explicit DataBlock(std::span<const DataLayout::Slot> slots);
    DataBlock(const DataBlock& other);

    LowPtr<uint8_t> Address() const { return m_memory.Ptr(); }
    uint8_t* Data() const { return m_memory.data(); }
    int32_t Size() const { return m_size; }
    bool Holds(int32_t offset) const { return offset >= 0 && offset < Size(); }

    template <class T>
    T Get(int32_t offset, int lane) const
    {
        T value{};
        if (Holds(offset))
            std::memcpy(&value, Data() + offset + lane * sizeof value, sizeof value);
        return value;
    }

    template <class T>
    void Set(int32_t offset, int lane, T value)
    {
        if (Holds(offset))
            std::memcpy(Data() + offset + lane * sizeof value, &value, sizeof value);
    }

    template <class T>
    void SetAllLanes(int32_t offset, T value)
    {
        for (int lane = 0; lane < kLaneCount; ++lane)
            Set(offset, lane, value);
    }

    /// Safe while the code runs: a sample may see some lanes changed before others, but never half a float.
    void SetControl(int32_t offset, float value);

    /// Takes over one voice from a block of the same layout, and leaves the other three alone.
    void CopyLane(const DataBlock& from, int lane);

private:
    void PointFramesAtTheirLanes();

    std::span<const DataLayout::Slot> m_slots;
    int32_t m_size;
    LowArray<uint8_t> m_memory;
};
