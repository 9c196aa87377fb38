#pragma once

/// The back end: it translates the code of a section, which runs a sample at a time, into a loop over a whole buffer
/// that computes the same bits several times as fast. The exceptions are the payload of a not-a-number, and numbers
/// below 1e-38 that would go round for ever (denormals.h).
///
///     statement   reads the bytes
///     lifter      draws a graph of them, with memory and x87_stack
///     reach       proves where computed addresses lead
///     lanes       drops what only unwanted lanes need
///     order       makes a list of the graph
///     emitter     writes the loop, with registers
///
/// After each buffer the data blocks are as the plain code would have left them, so the two can take turns. The plain
/// code is what listings show and files keep, and what runs wherever the back end is in doubt, if only on some samples.

#include "asm/backend/emitter.h"
#include "asm/backend/reach.h"
#include "platform/scope.h"

namespace backend {

class Translation {
public:
    /// Throws Refusal, and LowMemoryFull.
    explicit Translation(const Section& section);
    /// Null in place of either.
    static std::unique_ptr<Translation> TryToMake(const Section& section);

    /// Whether it may run on that block as it is now.
    bool Accepts(const uint8_t* block) const noexcept;
    /// How many samples it can run before one that is left to plain code. They are counted as the section counts them.
    int32_t CountUntilPlain(int32_t sample) const noexcept;
    /// One process, or of voices also two.
    void Run(std::span<const Kernel::Process> processes, int32_t samples) noexcept;

    /// Outside its block. Processes of voices that write anything there must take turns by the sample.
    const std::vector<Extent>& OutsideWrites() const { return m_reach.outsideWrites; }
    /// Whether it may load or store any of that, outside its block.
    bool MayTouch(std::span<const Extent> extents) const;

private:
    std::set<int32_t> m_plainMasks;
    Reach m_reach;
    std::vector<Kernel> m_kernels; ///< by their width
    std::vector<int32_t> m_states; ///< slots whose numbers go on from sample to sample
};

/// False on a processor without AVX2.
bool CanTranslate();

/// Nothing is translated while one of these is held: for tests and benchmarks.
ScopedValue<bool> WithoutTranslation();

} // namespace backend
