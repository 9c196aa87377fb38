#pragma once

#include "model/bitmaps/bitmap_library.h"
#include "model/file/progress.h"
#include "platform/files/archive.h"

/// A part of a record that isn't copied into its bytes, such as a sample. It must not change.
struct Attachment {
    std::shared_ptr<const void> holder; ///< keeps the bytes alive. The component that reads it knows its class
    ByteSpan bytes;
    size_t place = 0; ///< in the records of a file, which has the bytes there

    bool operator==(const Attachment& other) const
    {
        return bytes.data() == other.bytes.data() && bytes.size() == other.bytes.size();
    }
};

/// What records are written or read for, and what goes with them. Their archive carries this to each component; other
/// archives that are read or written meanwhile have nothing to do with it.
struct RecordContext {
    enum class Purpose {
        File,   ///< also the clipboard
        Export, ///< code goes without its texts, and modules that are marked so are left out
        Undo,   ///< the record never leaves the process, so its attachments stay outside
    };

    Purpose purpose = Purpose::File;
    CSerializeProgress* progress = nullptr;
    BitmapLibrary pictures;
    std::vector<Attachment> attachments;

    bool operator==(const RecordContext&) const = default;
};

/// False for an archive without a context.
bool IsFor(RecordContext::Purpose purpose, const auto& archive)
{
    return archive.Context() && archive.Context()->purpose == purpose;
}

/// Each component's record counts itself.
void CountRecord(const auto& archive, bool isModule)
{
    if (archive.Context() && archive.Context()->progress)
        archive.Context()->progress->Step(isModule);
}

/// Up to here a copy costs nothing, and notices a byte that was written into a table.
inline constexpr size_t kLargestCopied = 16'384;

/// Where these answer false or null, the bytes are the caller's to write or read.
bool TryToAttach(ArchiveWriter& archive, Attachment attachment, size_t largestCopied = kLargestCopied);
std::shared_ptr<const void> ReadAttachment(ArchiveReader& archive);
template <class Holder>
std::shared_ptr<const Holder> TryToReadAttached(ArchiveReader& archive)
{
    return std::static_pointer_cast<const Holder>(ReadAttachment(archive));
}

/// Writes the bytes, or leaves them to WriteRecords.
void WriteLarge(ArchiveWriter& archive, Attachment attachment);
void WriteRecords(ArchiveWriter& file, ByteSpan records, const std::vector<Attachment>& attachments);
