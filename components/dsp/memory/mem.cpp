#include "components/dsp/memory/mem.h"

#include "model/file/record_context.h"
#include "platform/files/archive.h"

#include <algorithm>

namespace {

constexpr size_t kSlack = 3;

} // namespace

CMem::CMem(Block block, LowPtr<uint8_t> data, int32_t size, int channels)
    : m_block(std::move(block)), m_pData(data), m_nBytes(size), m_nChannels(channels)
{
}

std::unique_ptr<CMem> CMem::TryToMake(uint64_t size, int channels)
{
    std::optional<LowArray<uint8_t>> bytes = LowArray<uint8_t>::TryToMake(size + kSlack);
    if (!bytes)
        return nullptr;
    const Block block = std::make_shared<Bytes>(std::move(*bytes));
    return std::unique_ptr<CMem>(new CMem(block, block->array.Ptr(), size, channels));
}

std::unique_ptr<CMem> CMem::TryToCopy(ByteSpan bytes, int channels)
{
    std::unique_ptr<CMem> mem = TryToMake(bytes.size(), channels);
    if (mem)
        std::ranges::copy(bytes, mem->Data().begin());
    return mem;
}

std::unique_ptr<CMem> CMem::View(int32_t offset, int32_t size, int channels) const
{
    return std::unique_ptr<CMem>(new CMem(m_block, m_pData + offset, size, channels));
}

void CMem::NotifyReaders()
{
    while (!m_readers.empty()) { // one that is told may make others leave
        const auto [hold, slot] = m_readers.front();
        m_readers.erase(m_readers.begin());
        hold->m_mems[slot] = nullptr;
        hold->m_onDrop(slot);
    }
}

void MemHold::Take(MemArray mems)
{
    for (CMem* mem : std::exchange(m_mems, std::move(mems)))
        if (mem)
            std::erase_if(mem->m_readers, [this](const CMem::Reader& reader) { return reader.hold == this; });
    for (size_t slot = 0; slot < m_mems.size(); ++slot)
        if (m_mems[slot])
            m_mems[slot]->m_readers.push_back({this, slot});
}

bool MemList::Allows(uint64_t count)
{
    constexpr uint64_t kMostSlots = 1 << 20;
    if (count > kMostSlots)
        TellThatLowMemoryIsFull();
    return count <= kMostSlots;
}

void MemList::Add(std::unique_ptr<CMem> mem)
{
    m_array.push_back(mem.get());
    m_owned.push_back(std::move(mem));
}

std::unique_ptr<CMem> MemList::Replace(int slot, std::unique_ptr<CMem> mem)
{
    m_array[slot] = mem.get();
    return std::exchange(m_owned[slot], std::move(mem));
}

MemList MemList::Resize(int count)
{
    MemList removed;
    for (int slot = count; slot < Count(); ++slot)
        removed.Add(std::move(m_owned[slot]));
    m_owned.resize(count);
    m_array.resize(count);
    return removed;
}

void SaveMem(ArchiveWriter& archive, Counted unit, const CMem* mem)
{
    const size_t unitSize = static_cast<size_t>(unit), count = mem ? mem->Size() / unitSize : 0;
    const std::shared_ptr<const CMem> saved = mem ? mem->View(0, count * unitSize, mem->Channels()) : nullptr;
    const ByteSpan bytes = saved ? saved->Data() : ByteSpan();
    if (TryToAttach(archive, {saved, bytes}))
        return;
    archive.WriteI32(count);
    WriteLarge(archive, {saved, bytes});
}

std::unique_ptr<CMem> LoadMem(ArchiveReader& archive, Counted unit, int channels)
{
    if (const auto attached = TryToReadAttached<CMem>(archive))
        return attached->View(0, attached->Size(), channels);
    const size_t unitSize = static_cast<size_t>(unit);
    const ByteSpan bytes = archive.ReadBytes(archive.ReadCount(unitSize) * unitSize);
    if (bytes.empty())
        return nullptr;
    std::unique_ptr<CMem> mem = CMem::TryToCopy(bytes, channels);
    if (!mem) // loaded without its samples, the schematic would be saved without them too
        throw ArchiveError(LowMemoryFull().what());
    return mem;
}
