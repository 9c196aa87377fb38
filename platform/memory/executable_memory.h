#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>

/// Zeroed pages of their own that can be written and run, with a page behind them that can't be touched.
class ExecutableMemory {
public:
    /// Throws std::system_error where the system refuses such pages.
    explicit ExecutableMemory(size_t size);

    uint8_t* Data() const { return m_pages.get(); }
    size_t Size() const { return m_pages.get_deleter().size; }
    std::span<uint8_t> Span() const { return {Data(), Size()}; }

private:
    struct Unmap {
        size_t size;
        void operator()(uint8_t* pages) const;
    };
    std::unique_ptr<uint8_t, Unmap> m_pages;
};
