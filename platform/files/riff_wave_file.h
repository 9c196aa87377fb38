#pragma once

/// The one reader and writer of WAV files. It knows their chunks, and leaves the samples as bytes.

#include "platform/bytes.h"

#include <istream>
#include <memory>
#include <optional>

/// The "fmt " chunk.
struct WaveFormat {
    static constexpr uint16_t kIntegers = 1, kFloats = 3, kExtensible = 0xFFFE;

    uint16_t tag = kIntegers;
    uint16_t channels = 0;
    uint32_t sampleRate = 0;
    uint16_t bits = 0;
    Bytes extra; ///< only with another tag than kIntegers
};

/// Both ends belong to it.
struct SampleLoop {
    uint32_t start, end;
};

/// Reads a file a piece at a time, and believes no size that the file can't hold.
class CRiffWaveFile {
public:
    /// Nothing when it is no WAV file, or lacks a format, channels or a "data" chunk.
    static std::optional<CRiffWaveFile> Open(std::string_view path);
    static std::optional<CRiffWaveFile> Open(ByteSpan file);
    /// The first of the file's "smpl" chunk.
    static std::optional<SampleLoop> ReadLoop(std::string_view path);

    const WaveFormat& GetFormat() const { return m_format; }
    /// Of a file that was cut short, what is left.
    uint32_t GetDataSize() const { return m_data.size; }

    /// The next bytes of the data; answers how many there were.
    size_t Read(std::span<uint8_t> buffer);

    /// A whole file. With a `fact`, it has a chunk of that name which holds the number.
    static Bytes Write(const WaveFormat& format, ByteSpan data, std::optional<uint32_t> fact);

private:
    struct Chunk {
        uint64_t offset = 0;
        uint32_t size = 0;
    };

    explicit CRiffWaveFile(std::unique_ptr<std::istream> stream) : m_stream(std::move(stream)) {}
    static std::optional<CRiffWaveFile> WithFormat(CRiffWaveFile file);

    std::optional<Chunk> FindChunk(std::string_view name);
    /// The beginning of its body. Empty when there is no such chunk.
    Bytes ReadChunk(std::string_view name, uint32_t longest);
    size_t ReadAt(uint64_t offset, std::span<uint8_t> buffer);

    std::unique_ptr<std::istream> m_stream;
    std::optional<uint64_t> m_position;
    WaveFormat m_format;
    Chunk m_data;
    uint32_t m_dataRead = 0;
};
