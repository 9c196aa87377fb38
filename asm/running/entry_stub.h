#pragma once

/// The only way from C++ into generated code.
///
/// The code gets its data block in EDI and the sample counter in ECX, and may destroy every register that it knows but
/// ESP. It runs with the x87 unit at double precision, rounding to nearest, and denormals kept, because integers and
/// masks travel in float lanes. The caller finds its own settings again, and an empty x87 stack.
///
/// Code that stays in a loop is left: see loop_watch.h.

#include "asm/running/loop_watch.h"
#include "platform/memory/executable_memory.h"

/// Takes one lane out of the data block after every sample.
struct SampleTap {
    const float* source;
    float* destination; ///< room for all samples of the run
};

/// Calls the code once for each sample, counting up from `counter`. Allocates nothing and takes no lock.
/// Answers the loop that it had to leave, and 0 if all was done.
extern "C" LoopNumber RunGeneratedCode(LowPtr<const MachineCode> code, LowPtr<uint8_t> dataBlock, int32_t counter,
                                       int32_t samples, const SampleTap* taps, const SampleTap* tapsEnd) noexcept;

inline LoopNumber RunSamples(LowPtr<const MachineCode> code, LowPtr<uint8_t> dataBlock, int32_t counter,
                             int32_t samples, std::span<const SampleTap> taps)
{
    return RunGeneratedCode(code, dataBlock, counter, samples, taps.data(), taps.data() + taps.size());
}

inline LoopNumber RunCode(LowPtr<const MachineCode> code, LowPtr<uint8_t> dataBlock, int32_t counter)
{
    return RunSamples(code, dataBlock, counter, 1, {});
}
