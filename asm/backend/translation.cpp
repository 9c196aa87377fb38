#include "asm/backend/translation.h"

#include "asm/backend/denormals.h"
#include "asm/backend/lanes.h"
#include "asm/backend/refusal.h"

#include <bit>
#include <cstring>

namespace backend {

namespace {

bool isWanted = true;

} // namespace

bool CanTranslate()
{
    return isWanted && __builtin_cpu_supports("avx2");
}

ScopedValue<bool> WithoutTranslation()
{
    return {isWanted, false};
}

Translation::Translation(const Section& section)
{
    RefuseIf(!CanTranslate(), "would need AVX2");
    Lifted lifted = Lift(section);
    m_plainMasks = lifted.plainMasks;
    m_reach = ProveReach(lifted, section);
    SpareLanes(lifted.graph, section);
    const Schedule schedule = Order(lifted.graph);
    for (int width = 1; width <= (section.IsVoices() && m_reach.outsideWrites.empty() ? Kernel::kWidest : 1); ++width)
        m_kernels.emplace_back(lifted.graph, schedule, section, width);
    for (const auto& [slot, value] : schedule.results) {
        const bool goesOn = value == slot.before || lifted.graph[slot.after].a == slot.before; // or changes at times
        if (goesOn && slot.space == Space::Block && IsNumber(lifted.graph, slot.after))
            m_states.push_back(slot.address);
    }
}

std::unique_ptr<Translation> Translation::TryToMake(const Section& section)
{
    try {
        return std::make_unique<Translation>(section);
    } catch (const Refusal&) {
        return nullptr;
    } catch (const LowMemoryFull&) {
        return nullptr;
    }
}

void Translation::Run(std::span<const Kernel::Process> processes, int32_t samples) noexcept
{
    m_kernels[processes.size() - 1].Run(processes, samples);
    for (const Kernel::Process& process : processes)
        for (const int32_t state : m_states)
            DropDenormals(process.block + state);
}

bool Translation::Accepts(const uint8_t* block) const noexcept
{
    const auto holds = [&](Premise premise) {
        const std::array lanes{premise.bits, premise.bits, premise.bits, premise.bits};
        return std::memcmp(block + premise.offset, &lanes, sizeof lanes) == 0;
    };
    const auto leads = [&](Pointer pointer) {
        return *reinterpret_cast<const int32_t*>(block + pointer.offset) ==
               reinterpret_cast<intptr_t>(block) + pointer.target;
    };
    return std::ranges::all_of(m_reach.premises, holds) && std::ranges::all_of(m_reach.pointers, leads);
}

int32_t Translation::CountUntilPlain(int32_t sample) const noexcept
{
    int32_t count = INT32_MAX;
    for (const int32_t mask : m_plainMasks) {
        const int32_t period = std::bit_ceil(static_cast<uint32_t>(mask));
        count = std::min(count, sample & mask ? period - (sample & (period - 1)) : 0);
    }
    return count;
}

bool Translation::MayTouch(std::span<const Extent> extents) const
{
    const auto overlapsAny = [&](Extent own) { return own.OverlapsAny(extents); };
    return std::ranges::any_of(m_reach.outsideReads, overlapsAny) ||
           std::ranges::any_of(m_reach.outsideWrites, overlapsAny);
}

} // namespace backend
