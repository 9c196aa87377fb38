#include "platform/files/archive.h"

#include "platform/text/encoding.h"

namespace {

// A text's length takes one, two or four bytes; the largest value of each size says "the next size follows".
constexpr uint8_t kLongerThanU8 = 0xFF;
constexpr uint16_t kLongerThanU16 = 0xFFFF;
/// In the place of a two-byte length: the length starts over, and counts 16-bit characters.
constexpr uint16_t kWideText = 0xFFFE;

struct TextPrefix {
    uint32_t length;
    bool wide;
};

TextPrefix ReadTextPrefix(ArchiveReader& archive)
{
    for (const bool wide : {false, true}) {
        if (const uint8_t length = archive.ReadU8(); length != kLongerThanU8)
            return {length, wide};
        if (const uint16_t length = archive.ReadU16(); length != kWideText)
            return {length == kLongerThanU16 ? archive.ReadU32() : length, wide};
    }
    throw ArchiveError("A text has no length.");
}

} // namespace

ByteSpan ArchiveReader::ReadBytes(uint64_t count)
{
    if (count > m_left.size())
        throw ArchiveError("The data ends too early.");
    const ByteSpan bytes = m_left.first(count);
    m_left = m_left.subspan(count);
    return bytes;
}

int32_t ArchiveReader::ReadCount(size_t bytesEach)
{
    const int32_t count = ReadI32();
    if (count < 0 || static_cast<uint64_t>(count) * bytesEach > m_left.size())
        throw ArchiveError("A count is larger than the data that follows it.");
    return count;
}

std::string ArchiveReader::ReadText()
{
    const auto [length, wide] = ReadTextPrefix(*this);
    if (!wide)
        return std::string(AsText(ReadBytes(length)));

    ArchiveReader units(ReadBytes(uint64_t{length} * sizeof(char16_t)));
    std::u16string characters;
    while (units.BytesLeft() > 0)
        characters += units.ReadU16();
    return EncodeText(characters);
}

void ArchiveWriter::WriteBytes(ByteSpan bytes)
{
    m_bytes.insert(m_bytes.end(), bytes.begin(), bytes.end());
}

void ArchiveWriter::WriteText(std::string_view text)
{
    if (text.size() < kLongerThanU8) {
        WriteU8(text.size());
    } else if (text.size() < kWideText) {
        WriteU8(kLongerThanU8);
        WriteU16(text.size());
    } else {
        WriteU8(kLongerThanU8);
        WriteU16(kLongerThanU16);
        WriteU32(text.size());
    }
    WriteBytes(AsBytes(text));
}
