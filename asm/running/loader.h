#pragma once

/// All code that the assemblers make, that listings show and that files keep is 32-bit x86, and the process is x86-64.
/// The loader makes the copy that runs. Nearly every instruction means the same in both modes, as long as addresses are
/// low; the loader sees to the rest:
///  - `dec` in one byte has become a prefix, and takes its longer form;
///  - an address with an index must wrap at 32 bits, which a prefix asks for;
///  - jumps span what has grown.
/// And loops are watched (loop_watch.h).

#include "asm/running/loop_watch.h"
#include "platform/memory/executable_memory.h"

#include <optional>
#include <stdexcept>

/// Its text goes on from "The code has ".
struct LoadError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// The most that a function of that size can grow to.
constexpr size_t LargestLoadedSize(size_t size)
{
    return 2 * size;
}

/// The running copy of a whole function. Throws LoadError.
Bytes WidenCode(ByteSpan function);

/// The same, in pages of its own.
ExecutableMemory LoadCode(ByteSpan function);

/// Where in a piece of a function that loop jumps back, if it is one of the piece's own.
std::optional<int32_t> FindLoop(ByteSpan piece, LoopNumber loop);
