#pragma once

/// From list to AVX2. A kernel copies the slots that it needs into a frame of its own, loops over the samples, and
/// copies back those that have changed. It is one or two sound processes wide: the second has the upper half of every
/// register.

#include "asm/backend/order.h"
#include "asm/backend/section.h"
#include "platform/memory/executable_memory.h"

namespace backend {

class Kernel {
public:
    static constexpr int kWidest = 2;

    /// One sound process's part in a run.
    struct Process {
        uint8_t* block;
        float* outputs;
        int32_t counter;
    };

    /// Throws LowMemoryFull.
    Kernel(const Graph& graph, const Schedule& schedule, const Section& section, int width);

    /// As many processes as it is wide. For one thread at a time.
    void Run(std::span<const Process> processes, int32_t samples) noexcept;

private:
    LowArray<uint8_t> m_frame;
    std::optional<ExecutableMemory> m_code;
};

} // namespace backend
