#pragma once

/// Memory that generated code can name. That code is 32-bit: an address is an immediate of four bytes, or a lane of a
/// variable. So all that it touches comes from one reservation below 2 GiB, and only a LowPtr has an AddressOf.
///
///     Low<Cells> m_cells;                          one object
///     LowArray<float> m_ring{1024};                zeros
///     Format("mov eax,%d; add eax,%d;", AddressOf(m_cells, &Cells::index), AddressOf(m_ring))
///
/// Every address is a positive int, and as a float a normal number, so it survives a way through the x87 unit.
/// Allocating and freeing take a lock: they are not for the audio thread.

#include <cstddef>
#include <cstdint>
#include <memory>
#include <new>
#include <optional>
#include <span>
#include <type_traits>
#include <utility>

struct LowMemoryFull : std::bad_alloc {
    const char* what() const noexcept override { return "There is not enough memory for streams and samples."; }
};

/// A pointer into low memory, in four bytes.
template <class T>
class LowPtr {
public:
    LowPtr() = default;
    template <class U>
    requires std::is_same_v<const U, T> LowPtr(LowPtr<U> other) : m_address(other.m_address) {}

    T* Get() const { return reinterpret_cast<T*>(uintptr_t{m_address}); }
    T& operator*() const { return *Get(); }
    T* operator->() const { return Get(); }
    T& operator[](size_t index) const { return Get()[index]; }
    explicit operator bool() const { return m_address != 0; }
    bool operator==(const LowPtr&) const = default;

    LowPtr operator+(ptrdiff_t count) const { return LowPtr(Get() + count); }
    template <class Member, class Whole>
    LowPtr<Member> To(Member Whole::*member) const
    {
        return LowPtr<Member>(const_cast<Member*>(&(Get()->*member)));
    }
    template <class U>
    LowPtr<U> As() const
    {
        return LowPtr<U>(reinterpret_cast<U*>(Get()));
    }

    /// For "%d" in an assembler text.
    friend int32_t AddressOf(LowPtr pointer) { return static_cast<int32_t>(pointer.m_address); }

private:
    template <class>
    friend class LowPtr;
    friend class LowBlock;

    explicit LowPtr(T* pointer) : m_address(static_cast<uint32_t>(reinterpret_cast<uintptr_t>(pointer))) {}

    uint32_t m_address = 0;
};

/// Bytes that start as zeros. Pages that are never touched cost nothing, however long a delay line is.
class LowBlock {
public:
    static constexpr size_t kCacheLine = 64;

    LowBlock() = default;
    /// Throws LowMemoryFull. The last few megabytes are kept for small blocks, so that editing can go on.
    explicit LowBlock(size_t size, size_t alignment = kCacheLine);
    LowBlock(LowBlock&& other) noexcept { Swap(other); }
    LowBlock& operator=(LowBlock other) noexcept
    {
        Swap(other);
        return *this;
    }
    ~LowBlock();

    LowPtr<uint8_t> Begin() const { return LowPtr<uint8_t>(m_begin); }
    size_t Size() const { return m_size; }

private:
    void Swap(LowBlock& other) noexcept
    {
        std::swap(m_begin, other.m_begin);
        std::swap(m_size, other.m_size);
        std::swap(m_alignment, other.m_alignment);
    }

    uint8_t* m_begin = nullptr;
    size_t m_size = 0;
    size_t m_alignment = 0;
};

/// The leak checker doesn't look into low memory, so nothing that lies there may own anything.
template <class T>
concept FitForLowMemory = std::is_trivially_destructible_v<T> && alignof(T) <= LowBlock::kCacheLine;

/// Owns one object. Throws LowMemoryFull.
template <FitForLowMemory T>
class Low {
public:
    Low() { new (Ptr().Get()) T{}; }
    explicit Low(const T& value) { new (Ptr().Get()) T(value); }

    LowPtr<T> Ptr() const { return m_block.Begin().template As<T>(); }
    T& operator*() const { return *Ptr(); }
    T* operator->() const { return Ptr().Get(); }

private:
    LowBlock m_block{sizeof(T)};
};

void TellThatLowMemoryIsFull();

/// Owns elements that start as zeros.
template <FitForLowMemory T>
class LowArray {
public:
    LowArray() = default;
    /// Throws LowMemoryFull.
    explicit LowArray(size_t count) : m_block(count <= SIZE_MAX / sizeof(T) ? count * sizeof(T) : SIZE_MAX) {}

    /// For a size that an input or a file decides. Where it can't be had, the user is told: keep what you had.
    static std::optional<LowArray> TryToMake(size_t count)
    {
        try {
            return LowArray(count);
        } catch (const LowMemoryFull&) {
            TellThatLowMemoryIsFull();
            return std::nullopt;
        }
    }

    LowPtr<T> Ptr() const { return m_block.Begin().template As<T>(); }
    T& operator[](size_t index) const { return data()[index]; }

    // The standard names, for ranges and spans.
    T* data() const { return Ptr().Get(); }
    size_t size() const { return m_block.Size() / sizeof(T); }
    bool empty() const { return size() == 0; }
    T* begin() const { return data(); }
    T* end() const { return data() + size(); }

private:
    LowBlock m_block;
};

template <class T>
int32_t AddressOf(const Low<T>& object)
{
    return AddressOf(object.Ptr());
}

template <class T, class Member>
int32_t AddressOf(const Low<T>& object, Member T::*member)
{
    return AddressOf(object.Ptr().To(member));
}

template <class T>
int32_t AddressOf(const LowArray<T>& array)
{
    return AddressOf(array.Ptr());
}

/// Whether all addresses from one to the other are of the reservation, so that it is safe to read them.
bool IsLowMemory(int64_t first, int64_t last);

/// For tests, in place of the leak checker and the heap's hooks.
size_t LowBytesInUse();
size_t LowMemoryCallsOfThisThread();
