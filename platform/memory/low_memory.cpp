#include "platform/memory/low_memory.h"

#include "platform/messages.h"

#include <boost/interprocess/mem_algo/rbtree_best_fit.hpp>
#include <boost/interprocess/sync/mutex_family.hpp>

#include <cstring>
#include <deque>
#include <mutex>
#include <sanitizer/asan_interface.h>
#include <sys/mman.h>

namespace {

constexpr size_t kMegabyte = 1 << 20;
constexpr size_t kPage = 4096;

// Read as floats, addresses below these would be denormals, and those above not numbers.
constexpr uintptr_t kLowest = 0x0100'0000;
constexpr uintptr_t kEnd = 0x7F00'0000;

constexpr size_t kLargeBlock = kMegabyte / 4;
constexpr size_t kKeptForSmallBlocks = 32 * kMegabyte;

#ifdef __SANITIZE_ADDRESS__
constexpr bool kIsWatched = true;
#else
constexpr bool kIsWatched = false;
#endif
constexpr size_t kQuarantine = kIsWatched ? 64 * kMegabyte : 0;

thread_local size_t callsOfThisThread = 0;

/// As much as there is room for: something else may lie at the bottom.
std::span<uint8_t> Reserve()
{
    for (uintptr_t begin = kLowest; begin < kEnd; begin += kLowest) {
        auto* const wanted = reinterpret_cast<uint8_t*>(begin);
        void* const given = mmap(wanted, kEnd - begin, PROT_READ | PROT_WRITE,
                                 MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE | MAP_FIXED_NOREPLACE, -1, 0);
        if (given == wanted)
            return {wanted, kEnd - begin};
        if (given != MAP_FAILED) // an old kernel takes the address for a hint
            munmap(given, kEnd - begin);
    }
    throw LowMemoryFull();
}

/// Gives the whole pages of a large block back to the system, which hands them out again as zeros.
/// Answers those pages.
std::span<uint8_t> DropPages(std::span<uint8_t> block)
{
    if (block.size() < kLargeBlock)
        return block.first(0);
    block = block.subspan(-reinterpret_cast<uintptr_t>(block.data()) % kPage);
    block = block.first(block.size() / kPage * kPage);
    return madvise(block.data(), block.size(), MADV_DONTNEED) == 0 ? block : block.first(0);
}

void Clear(std::span<uint8_t> block)
{
    const std::span<uint8_t> zeros = DropPages(block);
    std::fill(block.data(), zeros.data(), uint8_t{0});
    std::fill(zeros.data() + zeros.size(), block.data() + block.size(), uint8_t{0});
}

class Arena {
public:
    /// It never goes, because blocks of static objects are freed in any order.
    static Arena& Get()
    {
        static Arena& arena = *new Arena(Reserve());
        return arena;
    }

    uint8_t* Allocate(size_t size, size_t alignment)
    {
        const size_t margin = MarginFor(alignment);
        const std::scoped_lock lock(m_lock);
        uint8_t* memory = size < kEnd ? Take(size + 2 * margin, alignment) : nullptr;
        if (!memory)
            throw LowMemoryFull();
        ASAN_POISON_MEMORY_REGION(memory, size + 2 * margin);
        ASAN_UNPOISON_MEMORY_REGION(memory + margin, size);
        m_bytesInUse += size;
        return memory + margin;
    }

    void Free(std::span<uint8_t> block, size_t alignment)
    {
        const size_t margin = MarginFor(alignment);
        const std::scoped_lock lock(m_lock);
        ASAN_POISON_MEMORY_REGION(block.data(), block.size());
        m_bytesInUse -= block.size();
        m_quarantine.emplace_back(block.data() - margin, block.size() + 2 * margin);
        m_bytesInQuarantine += m_quarantine.back().size();
        ShrinkQuarantine(kQuarantine);
    }

    intptr_t Begin() const { return reinterpret_cast<intptr_t>(&m_allocator); }

    size_t BytesInUse()
    {
        const std::scoped_lock lock(m_lock);
        return m_bytesInUse;
    }

private:
    using Allocator = boost::interprocess::rbtree_best_fit<boost::interprocess::null_mutex_family, void*>;

    explicit Arena(std::span<uint8_t> memory) : m_allocator(*new (memory.data()) Allocator(memory.size(), 0)) {}

    /// The poisoned bytes on either side of a block.
    static size_t MarginFor(size_t alignment) { return kIsWatched ? alignment : 0; }

    uint8_t* Take(size_t size, size_t alignment)
    {
        const bool isAllowed = size < kLargeBlock || size + kKeptForSmallBlocks <= m_allocator.get_free_memory();
        if (void* memory = isAllowed ? m_allocator.allocate_aligned(size, alignment) : nullptr)
            return static_cast<uint8_t*>(memory);
        if (m_quarantine.empty())
            return nullptr;
        ShrinkQuarantine(0);
        return Take(size, alignment);
    }

    void ShrinkQuarantine(size_t bytes)
    {
        for (; m_bytesInQuarantine > bytes; m_quarantine.pop_front()) {
            const std::span<uint8_t> memory = m_quarantine.front();
            ASAN_UNPOISON_MEMORY_REGION(memory.data(), memory.size());
            m_bytesInQuarantine -= memory.size();
            m_allocator.deallocate(memory.data());
        }
    }

    std::mutex m_lock;
    Allocator& m_allocator;
    size_t m_bytesInUse = 0;
    std::deque<std::span<uint8_t>> m_quarantine; ///< freed, but not handed out again, so that a late use is seen
    size_t m_bytesInQuarantine = 0;
};

} // namespace

LowBlock::LowBlock(size_t size, size_t alignment) : m_size(size), m_alignment(alignment)
{
    if (size == 0)
        return;
    ++callsOfThisThread;
    m_begin = Arena::Get().Allocate(size, alignment);
    Clear({m_begin, m_size});
}

LowBlock::~LowBlock()
{
    if (!m_begin)
        return;
    ++callsOfThisThread;
    DropPages({m_begin, m_size});
    Arena::Get().Free({m_begin, m_size}, m_alignment);
}

void TellThatLowMemoryIsFull()
{
    ShowMessage(LowMemoryFull().what());
}

bool IsLowMemory(int64_t first, int64_t last)
{
    return first >= Arena::Get().Begin() && last < int64_t{kEnd};
}

size_t LowBytesInUse()
{
    return Arena::Get().BytesInUse();
}

size_t LowMemoryCallsOfThisThread()
{
    return callsOfThisThread;
}
