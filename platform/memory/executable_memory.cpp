#include "platform/memory/executable_memory.h"

#include <algorithm>
#include <cassert>
#include <sys/mman.h>
#include <system_error>

namespace {

constexpr size_t kPage = 4096;

} // namespace

ExecutableMemory::ExecutableMemory(size_t capacity) : m_pages((capacity + kPage - 1) / kPage * kPage, kPage) {}

ExecutableMemory::~ExecutableMemory()
{
    if (m_pages.Begin())
        mprotect(m_pages.Begin().Get(), m_codeSize, PROT_READ | PROT_WRITE);
}

void ExecutableMemory::Fill(ByteSpan code)
{
    assert(code.size() <= m_pages.Size());
    m_codeSize = code.size();
    std::ranges::copy(code, m_pages.Begin().Get());
    if (mprotect(m_pages.Begin().Get(), m_codeSize, PROT_READ | PROT_EXEC) != 0)
        throw std::system_error(errno, std::generic_category(), "The system refuses memory for machine code");
}
