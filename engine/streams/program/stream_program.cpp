#include "engine/streams/program/stream_program.h"

#include "engine/streams/poly/poly_to_mono.h"
#include "engine/streams/poly/voice_loop.h"
#include "engine/streams/program/fast_code.h"
#include "model/inst.h"
#include "model/wiring/stream_types.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <limits>
#include <unordered_map>

namespace {

/// As arithmetic gives them. Other patterns of bits may be masks or integers.
bool IsNaNOrInfinity(float value)
{
    constexpr float kNaN = std::numeric_limits<float>::quiet_NaN();
    return std::isinf(value) || std::bit_cast<int32_t>(std::abs(value)) == std::bit_cast<int32_t>(kNaN);
}

} // namespace

StreamProgram::StreamProgram(DataLayout layout) : m_layout(std::move(layout)), m_process(m_layout.Slots())
{
    m_process.Block().Set(kLaneMaskOffset, 0, kAllOnes); // the mono section is heard in its first lane
}

StreamProgram::~StreamProgram() = default;

void StreamProgram::SwapCode(ProgramCode& code)
{
    for (size_t i = 0; i < m_polyParts.size(); ++i)
        m_polyParts[i].bank->SwapSection(code.sections[i]);
    std::swap(m_code.mono, code.mono);
    std::swap(m_code.channelOffsets, code.channelOffsets);
}

void StreamProgram::SwapFastCode(std::unique_ptr<FastCode>& code)
{
    std::swap(m_fastCode, code);
}

LoopNumber StreamProgram::RunInitCode()
{
    return m_code.mono->RunInitCode(m_process.Block(), GetSampleCount());
}

void StreamProgram::PrepareToFollow(const StreamProgram* before)
{
    m_before = before;
    m_heritage.emplace(before ? before->m_monoSlots : Heritage::Slots(), m_monoSlots);
    const Heritage ofAll(before ? before->m_layout.Slots() : Heritage::Slots(), m_layout.Slots());
    for (const auto& [owner, memory] : m_layout.Memories())
        if (!ofAll.Includes(*owner))
            memory->Empty();
    for (const PolyPart& part : m_polyParts)
        if (const VoiceBank* earlier = before ? before->FindBankOf(*part.plan.source) : nullptr)
            part.bank->PrepareToFollow(*earlier);
}

bool StreamProgram::Follow(StreamProgram* before)
{
    if (!before || before != m_before)
        return false;
    SetSampleCount(before->GetSampleCount());
    m_heritage->HandOver(before->m_process.Block(), m_process.Block());
    // Code that gave masks for samples may have been corrected, but the filters behind it still hold them.
    const auto isOutdated = [&](const DataLayout::Slot& slot) {
        return slot.shape == DataLayout::Shape::Vectors && !m_heritage->Includes(*slot.owner);
    };
    if (std::ranges::any_of(before->m_monoSlots, isOutdated))
        ClearMasksInFilters();
    for (const PolyPart& part : m_polyParts)
        if (VoiceBank* earlier = before->FindBankOf(*part.plan.source))
            part.bank->Follow(*earlier);
    return true;
}

void StreamProgram::EndVoicesWithNaNs()
{
    for (const PolyPart& part : m_polyParts)
        for (const auto [process, lane] : part.bank->UsedLanes()) {
            const auto valueAt = [&](int offset) { return process->Block().Get<float>(offset, lane); };
            for (const auto& loop : part.bank->GetSection().Loops()) {
                if (!loop->position || std::isfinite(valueAt(loop->polyOffset)))
                    continue;
                process->EndLane(lane);
                for (const DataLayout::Slot& slot : part.plan.slots)
                    if (slot.shape == DataLayout::Shape::Vectors && IsNaNOrInfinity(valueAt(slot.offset)))
                        Blame(slot.owner);
            }
        }
}

/// A mask is a NaN, too, and one that is taken for a sample stays in a filter for good. But some components keep masks
/// on purpose. So this is for those whose first stream should be of samples, and gives a NaN.
void StreamProgram::ClearMasksInFilters()
{
    const auto isNaN = [](float sample) { return std::isnan(sample); };
    const auto givesSamples = [](const CInst& component) {
        const auto& outputs = component.Outputs();
        const auto first = std::ranges::find_if(outputs, IsStream, &CInstOutput::GetType);
        return first != outputs.end() && OpenedType((*first)->GetType()) == ConnectorType::Stream;
    };
    std::unordered_map<const CInst*, bool> givesMasks;
    for (const DataLayout::Slot& slot : m_monoSlots) {
        if (slot.shape != DataLayout::Shape::Vectors)
            continue;
        const std::span lanes(reinterpret_cast<float*>(m_process.Block().Data() + slot.offset), slot.size / kLaneBytes);
        // The outputs have the first slots.
        if (givesMasks.try_emplace(slot.owner, isNaN(lanes[0]) && givesSamples(*slot.owner)).first->second)
            std::ranges::replace_if(lanes, isNaN, 0.0f);
    }
}

/// NaNs spread to all components behind, so the first to run is told of.
void StreamProgram::Blame(const CInst* component) noexcept
{
    const std::span order = m_layout.Starters();
    const auto first =
        std::ranges::find_if(order, [&](const CInst* each) { return each == component || each == m_sourceOfNaNs; });
    m_sourceOfNaNs = first != order.end() ? *first : component;
}

std::vector<VoiceEvent> StreamProgram::FreeLanes(VoiceBank::Which which)
{
    std::vector<VoiceEvent> voices;
    for (const PolyPart& part : m_polyParts)
        std::ranges::copy(part.bank->FreeLanes(which), std::back_inserter(voices));
    return voices;
}

std::vector<VoiceBank*> StreamProgram::Banks() const
{
    std::vector<VoiceBank*> banks;
    for (const PolyPart& part : m_polyParts)
        banks.push_back(part.bank.get());
    return banks;
}

VoiceBank* StreamProgram::FindBank(const CInst& consumer) const
{
    for (const PolyPart& part : m_polyParts)
        if (std::ranges::count(part.plan.consumers, &consumer))
            return part.bank.get();
    return nullptr;
}

VoiceBank* StreamProgram::FindBankOf(const CInstPolySource& source) const
{
    const auto part = std::ranges::find(m_polyParts, &source, [](const PolyPart& each) { return each.plan.source; });
    return part == m_polyParts.end() ? nullptr : part->bank.get();
}

void StreamProgram::SetFloatAtOffset(int offset, float value)
{
    m_process.Block().SetControl(offset, value);
    for (const PolyPart& part : m_polyParts)
        part.bank->SetControl(offset, value);
}

bool StreamProgram::HasLostAComponent() const
{
    return !std::ranges::all_of(m_layout.Components(), &CInst::IsLive);
}
