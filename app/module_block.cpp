#include "app/module_block.h"

#include "model/file/scramble.h"
#include "platform/files/archive.h"

#include <cstddef>
#include <elf.h>

namespace {

constexpr std::string_view kSignature = "KBVL";

[[noreturn]] void Refuse(const std::string& reason)
{
    throw ArchiveError("The module block at the end of this program is damaged: " + reason + ".");
}

/// The header's flags, which are 0 on x86, and which nothing reads. They are 1 where a module was appended, and so tell
/// a program that has lost its end from a plain one.
constexpr size_t kHasModule = offsetof(Elf64_Ehdr, e_flags);

bool IsExecutable(ByteSpan program)
{
    return program.size() >= sizeof(Elf64_Ehdr) && AsText(program).starts_with(ELFMAG);
}

class BackwardReader {
public:
    explicit BackwardReader(ByteSpan bytes) : m_left(bytes) {}

    ByteSpan ReadBytes(size_t count)
    {
        if (count > m_left.size())
            Refuse("its list of entries is longer than the file");
        const ByteSpan bytes = m_left.last(count);
        m_left = m_left.first(m_left.size() - count);
        return bytes;
    }

    uint32_t ReadU32() { return ArchiveReader(ReadBytes(sizeof(uint32_t))).ReadU32(); }
    size_t BytesLeft() const { return m_left.size(); }

private:
    ByteSpan m_left;
};

} // namespace

void AppendModuleBlock(Bytes& program, std::span<const BlockEntry> entries)
{
    if (IsExecutable(program))
        program[kHasModule] = 1;
    ArchiveWriter list;
    for (const BlockEntry& entry : entries) {
        list.WriteU32(program.size());
        list.WriteU32(entry.data.size());
        list.WriteBytes(AsBytes(entry.name));
        list.WriteU32(entry.name.size());

        const Bytes scrambled = Scrambled(entry.data);
        program.insert(program.end(), scrambled.begin(), scrambled.end());
    }
    list.WriteU32(entries.size());
    list.WriteBytes(AsBytes(kSignature));
    program.insert(program.end(), list.Written().begin(), list.Written().end());
}

std::optional<Bytes> ReadModuleBlock(ByteSpan program, std::string_view entryName)
{
    if (!AsText(program).ends_with(kSignature)) {
        if (IsExecutable(program) && program[kHasModule] == 1)
            Refuse("it has lost its end");
        return std::nullopt;
    }

    BackwardReader list(program.first(program.size() - kSignature.size()));
    for (uint32_t entriesLeft = list.ReadU32(); entriesLeft > 0; --entriesLeft) {
        const std::string_view name = AsText(list.ReadBytes(list.ReadU32()));
        const uint64_t size = list.ReadU32();
        const uint64_t offset = list.ReadU32();
        if (name != entryName)
            continue;
        if (offset + size > list.BytesLeft())
            Refuse("the entry " + std::string(name) + " lies outside the file");
        return Unscrambled(program.subspan(offset, size));
    }
    Refuse("it has no entry " + std::string(entryName));
}
