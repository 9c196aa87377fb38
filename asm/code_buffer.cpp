/*
 * Appends each piece of code whole or not at all, and counts on when the memory is full.
 */
#include "asm/code_buffer.h"

#include <array>
#include <bit>
#include <limits>

void CodeBuffer::Append(std::span<const uint8_t> bytes)
{
    // In 64 bits, so that a long piece can't wrap the sum round to a small number that seems to
    // fit.
    const int64_t end = int64_t{m_size} + bytes.size();
    if (end <= Capacity())
        std::ranges::copy(bytes, m_memory.begin() + m_size);
    // With 4 bytes of memory and 3 used, a piece of 2 isn't written but makes the size 5. As the
    // size never falls, later pieces stay out too, and stopping at the largest int keeps the
    // overflow visible.
    m_size = static_cast<int>(std::min<int64_t>(end, std::numeric_limits<int>::max()));
}

void CodeBuffer::AppendInt32(int32_t value)
{
    // The bytes go out in the order of the machine's memory, on x86 the low one first, as its
    // instructions want them: 1 becomes 01 00 00 00.
    Append(std::bit_cast<std::array<uint8_t, sizeof value>>(value));
}
