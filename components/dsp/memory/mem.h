#pragma once

/// What travels on Mem and MemArray links: blocks of memory that running code reads and writes.
///
/// An owner that replaces a mem stores the new one, triggers its output, and only then lets the old one go. Readers
/// that are linked have moved by then; any other is told, and lets go under the engine lock, before the block is freed.

#include "model/interface/values.h"
#include "platform/bytes.h"
#include "platform/memory/low_memory.h"

#include <functional>

class MemHold;

class CMem : public Watchable {
public:
    /// The values in a frame. A wave file may have more.
    enum : int { kUnknownLayout, kMono, kStereo };

    /// Zeros. Null, with a message, when there isn't so much.
    static std::unique_ptr<CMem> TryToMake(uint64_t size, int channels);
    static std::unique_ptr<CMem> TryToCopy(ByteSpan bytes, int channels);
    /// Another mem over some of the same bytes.
    std::unique_ptr<CMem> View(int32_t offset, int32_t size, int channels) const;
    ~CMem() { NotifyReaders(); }

    LowPtr<uint8_t> Address() const { return m_pData; }
    /// In bytes. Code may touch three more, since it moves whole words.
    int32_t Size() const { return m_nBytes; }
    int Channels() const { return m_nChannels; }
    /// The floats in a frame, for readers that take whatever isn't stereo for mono.
    int FrameSize() const { return m_nChannels == kStereo ? 2 : 1; }

    std::span<uint8_t> Data() const { return {m_pData.Get(), static_cast<size_t>(m_nBytes)}; }
    std::span<float> Floats() const { return {m_pData.As<float>().Get(), m_nBytes / sizeof(float)}; }

    /// A component keeps a copy of this for as long as voices may read these bytes through it.
    const std::shared_ptr<const void>& Use() const { return m_block->use; }

private:
    friend class MemHold;
    struct Bytes {
        LowArray<uint8_t> array;
        std::shared_ptr<const void> use = std::make_shared<char>();
    };
    using Block = std::shared_ptr<const Bytes>;

    struct Reader {
        MemHold* hold;
        size_t slot;
    };

    CMem(Block block, LowPtr<uint8_t> data, int32_t size, int channels);
    void NotifyReaders();

    Block m_block; ///< shared with its views
    LowPtr<uint8_t> m_pData;
    int32_t m_nBytes;
    int m_nChannels;
    std::vector<Reader> m_readers;
};

/// The mems that a component keeps beyond a pull, one in each slot. When one goes, its slot is emptied and the
/// component is told.
class MemHold {
public:
    explicit MemHold(std::function<void(size_t slot)> onDrop) : m_onDrop(std::move(onDrop)) {}
    ~MemHold() { Take({}); }
    MemHold(const MemHold&) = delete;

    /// In place of those it had. A slot may be empty.
    void Take(MemArray mems);
    const MemArray& All() const { return m_mems; }
    CMem* First() const { return m_mems.empty() ? nullptr : m_mems.front(); }

private:
    friend class CMem;

    MemArray m_mems;
    std::function<void(size_t slot)> m_onDrop;
};

/// A MemArray and the owner of its mems.
class MemList {
public:
    /// False, with a message, for more slots than make sense.
    static bool Allows(uint64_t count);

    const MemArray& Array() const { return m_array; }
    int Count() const { return m_array.size(); }
    CMem* operator[](int slot) const { return m_array[slot]; }

    void Add(std::unique_ptr<CMem> mem);
    // Both answer what was there, for the owner to keep until it has announced the change.
    [[nodiscard]] std::unique_ptr<CMem> Replace(int slot, std::unique_ptr<CMem> mem);
    [[nodiscard]] MemList Resize(int count);

private:
    std::vector<std::unique_ptr<CMem>> m_owned;
    MemArray m_array;
};

/// In a record: a count of bytes or of floats, then these. A count of 0 stands for no mem.
enum class Counted : size_t { InBytes = 1, InFloats = sizeof(float) };
void SaveMem(ArchiveWriter& archive, Counted unit, const CMem* mem);
/// Throws ArchiveError.
std::unique_ptr<CMem> LoadMem(ArchiveReader& archive, Counted unit, int channels);
