#include "engine/streams/program/data_block.h"

#include "asm/units/code_check.h"

#include <algorithm>
#include <atomic>

namespace {

using Slot = DataLayout::Slot;
using Shape = DataLayout::Shape;

template <int32_t laneBytes>
void CopyInterleaved(const uint8_t* from, uint8_t* to, int32_t begin, int32_t end, int lane)
{
    for (int32_t at = begin + lane * laneBytes; at < end; at += kLaneCount * laneBytes)
        std::memcpy(to + at, from + at, laneBytes);
}

} // namespace

DataBlock::DataBlock(std::span<const Slot> slots)
    : m_slots(slots), m_size(slots.empty() ? DataLayout::kFirstOffset : slots.back().offset + slots.back().size),
      m_memory(m_size + kSpareBlockBytes)
{
    PointFramesAtTheirLanes();
}

DataBlock::DataBlock(const DataBlock& other) : DataBlock(other.m_slots)
{
    std::memcpy(Data(), other.Data(), DataLayout::kFirstOffset);
    for (const Slot& slot : m_slots)
        std::memcpy(Data() + slot.offset, other.Data() + slot.offset, slot.size);
    PointFramesAtTheirLanes();
}

void DataBlock::PointFramesAtTheirLanes()
{
    for (const Slot& slot : m_slots)
        if (slot.shape == Shape::Frame)
            for (int lane = 0; lane < kLaneCount; ++lane)
                Set(slot.offset, lane, AddressOf(Address() + slot.offset + kVectorBytes + lane * kFrameLaneBytes));
}

void DataBlock::SetControl(int32_t offset, float value)
{
    if (Holds(offset))
        for (float& lane : std::span(reinterpret_cast<float*>(Data() + offset), kLaneCount))
            std::atomic_ref(lane).store(value, std::memory_order_relaxed);
}

void DataBlock::CopyLane(const DataBlock& from, int lane)
{
    CopyInterleaved<kLaneBytes>(from.Data(), Data(), kGateOffset, DataLayout::kFirstOffset, lane);
    for (const Slot& slot : m_slots) {
        const int32_t end = slot.offset + slot.size;
        switch (slot.shape) {
        case Shape::Given:
        case Shape::Integers:
        case Shape::Vectors: CopyInterleaved<kLaneBytes>(from.Data(), Data(), slot.offset, end, lane); break;
        case Shape::Doubles: CopyInterleaved<sizeof(double)>(from.Data(), Data(), slot.offset, end, lane); break;
        case Shape::Frame:
            CopyInterleaved<kFrameLaneBytes>(from.Data(), Data(), slot.offset + kVectorBytes, end, lane);
            break;
        }
    }
}
