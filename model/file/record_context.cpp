#include "model/file/record_context.h"

bool TryToAttach(ArchiveWriter& archive, Attachment attachment, size_t largestCopied)
{
    if (!IsFor(RecordContext::Purpose::Undo, archive))
        return false;
    const bool isAttached = attachment.bytes.size() > largestCopied;
    archive.WriteBool(isAttached);
    if (isAttached) {
        std::vector<Attachment>& attachments = archive.Context()->attachments;
        archive.WriteI32(attachments.size());
        attachments.push_back(std::move(attachment));
    }
    return isAttached;
}

std::shared_ptr<const void> ReadAttachment(ArchiveReader& archive)
{
    return IsFor(RecordContext::Purpose::Undo, archive) && archive.ReadBool()
               ? archive.Context()->attachments.at(archive.ReadI32()).holder
               : nullptr;
}

void WriteLarge(ArchiveWriter& archive, Attachment attachment)
{
    if (!archive.Context() || attachment.bytes.size() <= kLargestCopied)
        return archive.WriteBytes(attachment.bytes);
    attachment.place = archive.Written().size();
    archive.Context()->attachments.push_back(std::move(attachment));
}

void WriteRecords(ArchiveWriter& file, ByteSpan records, const std::vector<Attachment>& attachments)
{
    size_t written = 0;
    for (const Attachment& attachment : attachments) {
        file.WriteBytes(records.subspan(written, attachment.place - written));
        file.WriteBytes(attachment.bytes);
        written = attachment.place;
    }
    file.WriteBytes(records.subspan(written));
}
