#pragma once

#include <algorithm>
#include <cstdint>
#include <initializer_list>
#include <span>

/// The one emitter of machine code: appends to memory that the caller owns, and never writes past its end.
///
/// What doesn't fit is still counted, so a compile goes on without checking each step and asks IsComplete() once, at
/// its end. A buffer without memory only measures.
class CodeBuffer {
public:
    CodeBuffer() = default;
    explicit CodeBuffer(std::span<uint8_t> memory) : m_memory(memory) {}

    // A copy would append at a position of its own.
    CodeBuffer(const CodeBuffer&) = delete;
    CodeBuffer& operator=(const CodeBuffer&) = delete;

    void Append(std::span<const uint8_t> bytes);
    void Append(std::initializer_list<uint8_t> bytes) { Append(std::span(bytes.begin(), bytes.size())); }
    void AppendInt32(int32_t value);

    /// The bytes appended so far, those that didn't fit included.
    int Size() const { return m_size; }
    int Capacity() const { return static_cast<int>(m_memory.size()); }
    std::span<const uint8_t> Bytes() const { return m_memory.first(std::min(m_size, Capacity())); }

    bool Overflowed() const { return m_size > Capacity(); }
    /// Says that a piece of the code could not be made.
    void MarkIncomplete() { m_pieceMissing = true; }
    /// Code that isn't complete must not run.
    bool IsComplete() const { return !Overflowed() && !m_pieceMissing; }

private:
    std::span<uint8_t> m_memory;
    int m_size = 0;
    bool m_pieceMissing = false;
};
