#include "engine/streams/data_block.h"

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <new>

namespace {

using Slot = DataLayout::Slot;
using Shape = DataLayout::Shape;

constexpr size_t kCacheLine = 64;

/// With calloc, pages that nobody touches cost nothing, however long a delay line is.
void* AllocateZeros(size_t size)
{
    void* memory = std::calloc(size + kCacheLine, 1);
    if (!memory)
        throw std::bad_alloc();
    return memory;
}

uint8_t* NextCacheLine(void* memory)
{
    return static_cast<uint8_t*>(memory) + -reinterpret_cast<uintptr_t>(memory) % kCacheLine;
}

template <int32_t laneBytes>
void CopyInterleaved(const uint8_t* from, uint8_t* to, int32_t begin, int32_t end, int lane)
{
    for (int32_t at = begin + lane * laneBytes; at < end; at += kLaneCount * laneBytes)
        std::memcpy(to + at, from + at, laneBytes);
}

} // namespace

DataBlock::DataBlock(std::span<const Slot> slots, int32_t size)
    : m_slots(slots.begin(), std::ranges::lower_bound(slots, size, {}, &Slot::offset)),
      m_size(std::max(size, DataLayout::kFirstOffset)), m_memory(AllocateZeros(m_size)),
      m_data(NextCacheLine(m_memory.get()))
{
    PointFramesAtTheirLanes();
}

DataBlock::DataBlock(const DataBlock& other) : DataBlock(other.m_slots, other.m_size)
{
    std::memcpy(m_data, other.m_data, m_size);
    PointFramesAtTheirLanes();
}

void DataBlock::Free::operator()(void* memory) const
{
    std::free(memory);
}

void DataBlock::PointFramesAtTheirLanes()
{
    for (const Slot& slot : m_slots)
        if (slot.shape == Shape::Frame)
            for (int lane = 0; lane < kLaneCount; ++lane)
                Set(slot.offset, lane, AddressOf(m_data + slot.offset + kVectorBytes + lane * kFrameLaneBytes));
}

void DataBlock::SetControl(int32_t offset, float value)
{
    if (Holds(offset))
        for (float& lane : std::span(reinterpret_cast<float*>(m_data + offset), kLaneCount))
            std::atomic_ref(lane).store(value, std::memory_order_relaxed);
}

void DataBlock::CopyLane(const DataBlock& from, int lane)
{
    CopyInterleaved<kLaneBytes>(from.m_data, m_data, kGateOffset, DataLayout::kFirstOffset, lane);
    for (const Slot& slot : m_slots) {
        const int32_t end = slot.offset + slot.size;
        switch (slot.shape) {
        case Shape::Vectors: CopyInterleaved<kLaneBytes>(from.m_data, m_data, slot.offset, end, lane); break;
        case Shape::Doubles: CopyInterleaved<sizeof(double)>(from.m_data, m_data, slot.offset, end, lane); break;
        case Shape::Frame:
            CopyInterleaved<kFrameLaneBytes>(from.m_data, m_data, slot.offset + kVectorBytes, end, lane);
            break;
        }
    }
}
