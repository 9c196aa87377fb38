#pragma once

#include "platform/bytes.h"
#include "platform/memory/low_memory.h"

/// The first byte of a function that is ready to run.
enum class MachineCode : uint8_t;

/// Pages of low memory for one function. They can't be run until they are filled, and can't be written afterwards.
class ExecutableMemory {
public:
    /// Throws LowMemoryFull.
    explicit ExecutableMemory(size_t capacity);
    ExecutableMemory(ExecutableMemory&&) = default;
    ~ExecutableMemory();

    /// Once. Throws std::system_error where the system allows no such pages.
    void Fill(ByteSpan code);

    /// Known before the code is, so that other code can call it.
    LowPtr<const MachineCode> Entry() const { return m_pages.Begin().As<const MachineCode>(); }

private:
    LowBlock m_pages;
    size_t m_codeSize = 0;
};
