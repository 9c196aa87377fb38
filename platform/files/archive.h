#pragma once

#include "platform/bytes.h"

#include <cstring>
#include <stdexcept>
#include <string>

/// The stream in which schematics are stored: little-endian, packed, without tags or record lengths.

/// What a schematic's records are read or written for. The model defines it, and the archive only carries it.
struct RecordContext;

/// The stream ends early, or holds what it can't. Also thrown for what the format has no room for.
class ArchiveError : public std::runtime_error {
public:
    using runtime_error::runtime_error;
};

/// Reads from memory that it doesn't own. No read goes past the end: it throws instead.
class ArchiveReader {
public:
    explicit ArchiveReader(ByteSpan bytes, const RecordContext* context = nullptr) : m_left(bytes), m_context(context)
    {
    }

    uint8_t ReadU8() { return Read<uint8_t>(); }
    uint16_t ReadU16() { return Read<uint16_t>(); }
    uint32_t ReadU32() { return Read<uint32_t>(); }
    int16_t ReadI16() { return Read<int16_t>(); }
    int32_t ReadI32() { return Read<int32_t>(); }
    float ReadFloat() { return Read<float>(); }
    double ReadDouble() { return Read<double>(); }
    bool ReadBool() { return ReadU8() != 0; }
    std::string ReadText();
    ByteSpan ReadBytes(uint64_t count);

    /// An int32 count of things that follow, each at least so long: refused when they can't all be there.
    int32_t ReadCount(size_t bytesEach);

    size_t BytesLeft() const { return m_left.size(); }
    const RecordContext* Context() const { return m_context; }

private:
    template <class T>
    T Read()
    {
        T value;
        std::memcpy(&value, ReadBytes(sizeof value).data(), sizeof value);
        return value;
    }

    ByteSpan m_left;
    const RecordContext* m_context;
};

class ArchiveWriter {
public:
    /// Given a list, it notes where Floats and the entries of arrays begin: the four bytes that can change alone.
    explicit ArchiveWriter(RecordContext* context = nullptr, std::vector<size_t>* numbers = nullptr)
        : m_context(context), m_numbers(numbers)
    {
    }

    void WriteU8(uint8_t value) { Write(value); }
    void WriteU16(uint16_t value) { Write(value); }
    void WriteU32(uint32_t value) { Write(value); }
    void WriteI16(int16_t value) { Write(value); }
    void WriteI32(int32_t value) { Write(value); }
    void WriteFloat(float value) { WriteNumbers(std::span<const float>(&value, 1)); }
    void WriteDouble(double value) { Write(value); }
    void WriteBool(bool value) { WriteU8(value); }
    void WriteText(std::string_view text);
    void WriteBytes(ByteSpan bytes);

    /// A number as wide as its type.
    template <class T>
    void Write(T value)
    {
        static_assert(std::is_arithmetic_v<T> || std::is_enum_v<T>);
        WriteBytes({reinterpret_cast<const uint8_t*>(&value), sizeof value});
    }

    /// Floats or Ints, without a count.
    template <class T>
    void WriteNumbers(std::span<const T> numbers)
    {
        static_assert(sizeof(T) == 4);
        for (size_t i = 0; m_numbers && i < numbers.size(); ++i)
            m_numbers->push_back(m_bytes.size() + i * sizeof(T));
        WriteBytes({reinterpret_cast<const uint8_t*>(numbers.data()), numbers.size_bytes()});
    }

    const Bytes& Written() const { return m_bytes; }
    RecordContext* Context() const { return m_context; }

private:
    Bytes m_bytes;
    RecordContext* m_context;
    std::vector<size_t>* m_numbers;
};
