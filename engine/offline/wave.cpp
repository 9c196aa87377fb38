/*
 * Reads and writes sound as WAV files and cuts it up by channel or by length. One table of
 * encodings serves both directions: TypeOf looks up the sample type for a format, and MakeWaveFile
 * the format for a sample type. The data stays interleaved bytes throughout, and only Channel
 * converts it to floats.
 */
#include "engine/offline/wave.h"

#include "engine/devices/audio/sample_conversion.h"
#include "platform/files/files.h"
#include "platform/files/riff_wave_file.h"

#include <algorithm>

namespace {

struct Encoding {
    uint16_t tag;
    uint16_t bits;
    SampleType type;
};

constexpr Encoding kEncodings[] = {
    {WaveFormat::kIntegers, 16, SampleType::Int16LSB},
    {WaveFormat::kIntegers, 24, SampleType::Int24LSB},
    {WaveFormat::kIntegers, 32, SampleType::Int32LSB},
    {WaveFormat::kFloats, 32, SampleType::Float32LSB},
};

SampleType TypeOf(const WaveFormat& format)
{
    constexpr size_t kRealTag = 6; // in an extension, behind the valid bits and the speaker mask
    // The real tag takes two bytes, low byte first, after 2 bytes of valid bits and 4 of speaker
    // mask, so at least 8 must be there. Bytes 03 00 give 3.
    const bool isExtended = format.tag == WaveFormat::kExtensible && format.extra.size() > kRealTag + 1;
    const uint16_t tag = isExtended ? format.extra[kRealTag] | format.extra[kRealTag + 1] << 8 : format.tag;
    for (const Encoding& encoding : kEncodings) {
        if (encoding.tag == tag && encoding.bits == format.bits)
            return encoding.type;
    }
    throw FileError("Only WAV files of 16, 24 or 32-bit integers or of 32-bit floats can be read.");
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
    // In 16-bit stereo, channel 1 is read at bytes 2, 6, 10 and so on.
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
    // The whole sound moves into the front, and the rest is copied back before the front is
    // shortened. There must be at least as many frames as are asked for, or the copy would begin
    // past the end.
    Wave front{sampleRate, channels, type, std::move(data)};
    data.assign(front.data.begin() + size, front.data.end());
    front.data.resize(size);
    return front;
}

Wave ParseWaveFile(ByteSpan bytes)
{
    std::optional<CRiffWaveFile> file = CRiffWaveFile::Open(bytes);
    // A rate too large for an int comes out negative and is refused as well.
    const int sampleRate = file ? file->GetFormat().sampleRate : 0;
    if (sampleRate <= 0)
        throw FileError("This is not a WAV file, or it is damaged.");

    Wave wave{sampleRate, file->GetFormat().channels, TypeOf(file->GetFormat())};
    // Drops a last frame that is incomplete: with 4 bytes a frame, 1,003 bytes become 1,000.
    wave.data.resize(file->GetDataSize() - file->GetDataSize() % wave.BytesPerFrame());
    file->Read(wave.data);
    return wave;
}

Bytes MakeWaveFile(const Wave& wave)
{
    // The type must be one of the table's, as nothing checks that it was found.
    const Encoding& encoding = *std::ranges::find(kEncodings, wave.type, &Encoding::type);
    const WaveFormat format{encoding.tag, static_cast<uint16_t>(wave.channels), static_cast<uint32_t>(wave.sampleRate),
                            encoding.bits};
    const bool needsFact = encoding.tag != WaveFormat::kIntegers;
    return CRiffWaveFile::Write(format, wave.data, needsFact ? std::optional<uint32_t>(wave.Frames()) : std::nullopt);
}
