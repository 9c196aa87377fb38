#include "model/file/attachments.h"

#include "platform/files/archive.h"

namespace {

/// Up to here a copy costs nothing, and notices a byte that was written into a table.
constexpr size_t kLargestCopied = 16'384;

} // namespace

bool Attaching::TryToWrite(ArchiveWriter& archive, Attachment attachment)
{
    if (!IsFor(archive))
        return false;
    const bool isAttached = attachment.bytes.size() > kLargestCopied;
    archive.WriteBool(isAttached);
    if (isAttached) {
        archive.WriteI32(s_current.written->size());
        s_current.written->push_back(std::move(attachment));
    }
    return isAttached;
}

std::shared_ptr<const void> Attaching::ReadHolder(ArchiveReader& archive)
{
    return &archive == s_current.archive && archive.ReadBool() ? s_current.read->at(archive.ReadI32()).holder : nullptr;
}
