#include "model/wiring/data_layout.h"

#include "model/wiring/output.h"
#include "platform/threads/stack.h"

int DataLayout::Allocate(const CInst& owner, int size, Shape shape, size_t code)
{
    if (size > kLargestSize - m_size) {
        m_complete = false;
        return 0;
    }
    AddComponent(owner);
    m_slots.push_back({&owner, m_size, size, shape, code});
    return std::exchange(m_size, m_size + size);
}

int DataLayout::AllocateControl(CInstOutput& output)
{
    return m_controls.emplace_back(&output, Allocate(output.GetOwner(), kVectorBytes, Shape::Given)).second;
}

void DataLayout::AddComponent(const CInst& component)
{
    if (m_components.empty() || m_components.back() != &component)
        m_components.push_back(&component);
}

ScopedValue<int> DataLayout::StepUpstream()
{
    constexpr int kBeforeALinkFreezes = 64 << 10; // which would cut the pass short without a word
    m_complete &= m_depth < kLongestChain && !StackIsHalfUsed(kBeforeALinkFreezes);
    return {m_depth, m_depth + 1};
}

std::vector<int> DataLayout::ControlOffsets() const
{
    std::vector<int> offsets;
    for (const auto& [output, offset] : m_controls)
        offsets.push_back(offset);
    return offsets;
}

void DataLayout::FeedControlsTo(ControlSink& sink) const
{
    for (const auto& [output, offset] : m_controls)
        output->Feed(sink, offset);
}
