#include "platform/files/riff_wave_file.h"

#include "platform/files/archive.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"

#include <fstream>
#include <sstream>

namespace {

constexpr int kNameSize = 4;
constexpr int kChunkHeaderSize = 8;

/// Only a regular file: a pipe would keep us waiting.
std::unique_ptr<std::istream> OpenStream(std::string_view path)
{
    return std::make_unique<std::ifstream>(FileExists(path) ? NativePath(path) : "", std::ios::binary);
}

/// Throws ArchiveError.
WaveFormat ReadFormat(ArchiveReader chunk)
{
    WaveFormat format{.tag = chunk.ReadU16(), .channels = chunk.ReadU16(), .sampleRate = chunk.ReadU32()};
    chunk.ReadU32(); // bytes a second
    chunk.ReadU16(); // bytes a frame
    format.bits = chunk.ReadU16();
    if (format.tag != WaveFormat::kIntegers && chunk.BytesLeft() > 0) {
        const ByteSpan extra = chunk.ReadBytes(chunk.ReadU16());
        format.extra.assign(extra.begin(), extra.end());
    }
    return format;
}

Bytes FormatChunk(const WaveFormat& format)
{
    const uint16_t frameSize = format.channels * format.bits / 8;
    ArchiveWriter chunk;
    chunk.WriteU16(format.tag);
    chunk.WriteU16(format.channels);
    chunk.WriteU32(format.sampleRate);
    chunk.WriteU32(format.sampleRate * frameSize);
    chunk.WriteU16(frameSize);
    chunk.WriteU16(format.bits);
    if (format.tag != WaveFormat::kIntegers) {
        chunk.WriteU16(format.extra.size());
        chunk.WriteBytes(format.extra);
    }
    return chunk.Written();
}

void WriteChunk(ArchiveWriter& file, std::string_view name, ByteSpan body)
{
    file.WriteBytes(AsBytes(name));
    file.WriteU32(body.size());
    file.WriteBytes(body);
    if (body.size() % 2 != 0)
        file.WriteU8(0);
}

} // namespace

// Reading

std::optional<CRiffWaveFile> CRiffWaveFile::Open(std::string_view path)
{
    return WithFormat(CRiffWaveFile(OpenStream(path)));
}

std::optional<CRiffWaveFile> CRiffWaveFile::Open(ByteSpan file)
{
    return WithFormat(CRiffWaveFile(std::make_unique<std::istringstream>(std::string(AsText(file)))));
}

std::optional<CRiffWaveFile> CRiffWaveFile::WithFormat(CRiffWaveFile file)
{
    constexpr uint32_t kLongestFormat = 18 + UINT16_MAX;
    try {
        file.m_format = ReadFormat(ArchiveReader(file.ReadChunk("fmt ", kLongestFormat)));
    } catch (const ArchiveError&) {
        return std::nullopt;
    }
    const std::optional<Chunk> data = file.FindChunk("data");
    if (!data || file.m_format.channels == 0)
        return std::nullopt;
    file.m_data = *data;
    return file;
}

std::optional<SampleLoop> CRiffWaveFile::ReadLoop(std::string_view path)
{
    constexpr uint32_t kBeforeCount = 28, kBeforeStart = 12, kThroughEnd = 52;
    const Bytes body = CRiffWaveFile(OpenStream(path)).ReadChunk("smpl", kThroughEnd);
    if (body.size() < kThroughEnd)
        return std::nullopt;

    ArchiveReader chunk(body);
    chunk.ReadBytes(kBeforeCount);
    if (chunk.ReadU32() == 0)
        return std::nullopt;
    chunk.ReadBytes(kBeforeStart);
    return SampleLoop{chunk.ReadU32(), chunk.ReadU32()};
}

size_t CRiffWaveFile::Read(std::span<uint8_t> buffer)
{
    const size_t count =
        ReadAt(m_data.offset + m_dataRead, buffer.first(std::min<size_t>(buffer.size(), m_data.size - m_dataRead)));
    m_dataRead += count;
    return count;
}

std::optional<CRiffWaveFile::Chunk> CRiffWaveFile::FindChunk(std::string_view name)
{
    m_stream->clear();
    m_position.reset();
    const int64_t fileSize = m_stream->seekg(0, std::ios::end).tellg();

    uint8_t header[kChunkHeaderSize + kNameSize];
    const auto nameAt = [&](int offset) { return AsText(std::span(header).subspan(offset, kNameSize)); };
    const auto declaredSize = [&] { return int64_t{ArchiveReader(std::span(header).subspan(kNameSize)).ReadU32()}; };
    if (ReadAt(0, header) < sizeof header || nameAt(0) != "RIFF" || nameAt(kChunkHeaderSize) != "WAVE")
        return std::nullopt;

    const int64_t end = std::min(kChunkHeaderSize + declaredSize(), fileSize);
    for (int64_t body = sizeof header + kChunkHeaderSize; body <= end;) {
        if (ReadAt(body - kChunkHeaderSize, std::span(header).first(kChunkHeaderSize)) < kChunkHeaderSize)
            break;
        if (nameAt(0) == name)
            return Chunk{static_cast<uint64_t>(body), static_cast<uint32_t>(std::min(declaredSize(), fileSize - body))};
        body += declaredSize() + declaredSize() % 2 + kChunkHeaderSize;
    }
    return std::nullopt;
}

Bytes CRiffWaveFile::ReadChunk(std::string_view name, uint32_t longest)
{
    const Chunk chunk = FindChunk(name).value_or(Chunk{});
    Bytes body(std::min(chunk.size, longest));
    body.resize(ReadAt(chunk.offset, body));
    return body;
}

size_t CRiffWaveFile::ReadAt(uint64_t offset, std::span<uint8_t> buffer)
{
    // A seek throws the stream's buffer away, and a damaged file may be millions of tiny chunks.
    constexpr uint64_t kShortStep = 4096;
    if (m_position && offset - *m_position < kShortStep)
        m_stream->ignore(offset - *m_position);
    else
        m_stream->seekg(offset);
    const size_t count = m_stream->read(reinterpret_cast<char*>(buffer.data()), buffer.size()).gcount();
    m_position = offset + count;
    return count;
}

// Writing

Bytes CRiffWaveFile::Write(const WaveFormat& format, ByteSpan data, std::optional<uint32_t> fact)
{
    ArchiveWriter form;
    form.WriteBytes(AsBytes("WAVE"));
    WriteChunk(form, "fmt ", FormatChunk(format));
    if (fact) {
        ArchiveWriter number;
        number.WriteU32(*fact);
        WriteChunk(form, "fact", number.Written());
    }
    WriteChunk(form, "data", data);

    ArchiveWriter file;
    WriteChunk(file, "RIFF", form.Written());
    return file.Written();
}
