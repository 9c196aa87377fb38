#include "platform/memory/executable_memory.h"

#include <sys/mman.h>
#include <system_error>

namespace {

constexpr size_t kPage = 4096;

size_t WholePages(size_t size)
{
    return (size + kPage - 1) / kPage * kPage;
}

[[noreturn]] void Refused()
{
    throw std::system_error(errno, std::generic_category(), "The system refuses memory for machine code");
}

} // namespace

ExecutableMemory::ExecutableMemory(size_t size) : m_pages(nullptr, Unmap{size})
{
    void* pages = mmap(nullptr, WholePages(size) + kPage, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (pages == MAP_FAILED)
        Refused();
    m_pages.reset(static_cast<uint8_t*>(pages));
    if (mprotect(pages, WholePages(size), PROT_READ | PROT_WRITE | PROT_EXEC) != 0)
        Refused();
}

void ExecutableMemory::Unmap::operator()(uint8_t* pages) const
{
    munmap(pages, WholePages(size) + kPage);
}
