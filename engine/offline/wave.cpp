#include "engine/offline/wave.h"

#include "engine/devices/audio/sample_conversion.h"
#include "platform/files/archive.h"
#include "platform/files/files.h"

#include <algorithm>

namespace {

constexpr uint16_t kTagInteger = 1;
constexpr uint16_t kTagFloat = 3;
constexpr uint16_t kTagExtensible = 0xFFFE;
constexpr int kExtensionBeforeTag = 8; // its size, the valid bits and the speaker mask

struct Encoding {
    uint16_t tag;
    uint16_t bits;
    SampleType type;
};

constexpr Encoding kEncodings[] = {
    {kTagInteger, 16, SampleType::Int16LSB},
    {kTagInteger, 24, SampleType::Int24LSB},
    {kTagInteger, 32, SampleType::Int32LSB},
    {kTagFloat, 32, SampleType::Float32LSB},
};

/// The body of the first chunk of that name, or as much of it as there is.
ByteSpan FindChunk(ArchiveReader chunks, std::string_view name)
{
    for (;;) {
        const bool found = AsText(chunks.ReadBytes(4)) == name;
        const uint64_t size = chunks.ReadU32();
        if (found)
            return chunks.ReadBytes(std::min<uint64_t>(size, chunks.BytesLeft()));
        chunks.ReadBytes(size + size % 2);
    }
}

Wave ReadFormat(ArchiveReader format)
{
    uint16_t tag = format.ReadU16();
    const int channels = format.ReadU16();
    const int sampleRate = format.ReadI32();
    format.ReadU32(); // bytes a second
    format.ReadU16(); // bytes a frame
    const uint16_t bits = format.ReadU16();
    if (tag == kTagExtensible) {
        format.ReadBytes(kExtensionBeforeTag);
        tag = format.ReadU16();
    }
    if (channels == 0 || sampleRate <= 0)
        throw ArchiveError("no sound");
    for (const Encoding& encoding : kEncodings) {
        if (encoding.tag == tag && encoding.bits == bits)
            return {sampleRate, channels, encoding.type};
    }
    throw FileError("Only WAV files of 16, 24 or 32-bit integers or of 32-bit floats can be read.");
}

Bytes FormatChunk(const Wave& wave)
{
    const Encoding& encoding = *std::ranges::find(kEncodings, wave.type, &Encoding::type);
    ArchiveWriter format;
    format.WriteU16(encoding.tag);
    format.WriteU16(wave.channels);
    format.WriteU32(wave.sampleRate);
    format.WriteU32(wave.sampleRate * wave.BytesPerFrame());
    format.WriteU16(wave.BytesPerFrame());
    format.WriteU16(encoding.bits);
    if (encoding.tag != kTagInteger)
        format.WriteU16(0); // no extension
    return format.Written();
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

int Wave::BytesPerFrame() const
{
    return channels * BytesPerSample(type);
}

std::vector<float> Wave::Channel(int channel) const
{
    std::vector<float> samples(Frames());
    const int stride = BytesPerFrame();
    size_t offset = channel * BytesPerSample(type);
    for (float& sample : samples) {
        AsioConvertToFloat({&sample, 1}, &data.at(offset), type);
        offset += stride;
    }
    return samples;
}

Wave Wave::TakeFront(int frames)
{
    const size_t size = frames * BytesPerFrame();
    Wave front{sampleRate, channels, type, std::move(data)};
    data.assign(front.data.begin() + size, front.data.end());
    front.data.resize(size);
    return front;
}

Wave ParseWaveFile(ByteSpan bytes)
{
    try {
        ArchiveReader riff(FindChunk(ArchiveReader(bytes), "RIFF"));
        if (AsText(riff.ReadBytes(4)) != "WAVE")
            throw ArchiveError("another form");
        Wave wave = ReadFormat(ArchiveReader(FindChunk(riff, "fmt ")));
        const ByteSpan data = FindChunk(riff, "data");
        wave.data.assign(data.begin(), data.end() - data.size() % wave.BytesPerFrame());
        return wave;
    } catch (const ArchiveError&) {
        throw FileError("This is not a WAV file, or it is damaged.");
    }
}

Bytes MakeWaveFile(const Wave& wave)
{
    ArchiveWriter form;
    form.WriteBytes(AsBytes("WAVE"));
    WriteChunk(form, "fmt ", FormatChunk(wave));
    if (wave.type == SampleType::Float32LSB) {
        ArchiveWriter fact;
        fact.WriteU32(wave.Frames());
        WriteChunk(form, "fact", fact.Written());
    }
    WriteChunk(form, "data", wave.data);

    ArchiveWriter file;
    WriteChunk(file, "RIFF", form.Written());
    return file.Written();
}
