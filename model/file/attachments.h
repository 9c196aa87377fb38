#pragma once

/// A record that never leaves the process, as undo's, needn't hold a copy of samples and pictures. It names them by
/// their places in a list that goes with it.

#include "platform/bytes.h"
#include "platform/scope.h"

#include <memory>

class ArchiveReader;
class ArchiveWriter;

/// It stays the same whatever is recorded into its bytes.
struct Attachment {
    std::shared_ptr<const void> holder; ///< keeps the bytes alive; whoever attached it knows its class
    ByteSpan bytes;

    bool operator==(const Attachment& other) const
    {
        return bytes.data() == other.bytes.data() && bytes.size() == other.bytes.size();
    }
};

using Attachments = std::vector<Attachment>;

/// While this is held, one archive has attachments. No other has: a record that is read sends triggers, and those may
/// load and save.
class Attaching {
public:
    Attaching(const ArchiveWriter& archive, Attachments& list) : m_scope(s_current, {&archive, &list}) {}
    Attaching(const ArchiveReader& archive, const Attachments& list) : m_scope(s_current, {&archive, nullptr, &list}) {}

    static bool IsFor(const ArchiveWriter& archive) { return &archive == s_current.archive; }
    /// Where these answer false or null, the bytes are the caller's to write or read.
    static bool TryToWrite(ArchiveWriter& archive, Attachment attachment);
    template <class Holder>
    static std::shared_ptr<const Holder> TryToRead(ArchiveReader& archive)
    {
        return std::static_pointer_cast<const Holder>(ReadHolder(archive));
    }

private:
    struct Current {
        const void* archive;
        Attachments* written;
        const Attachments* read;
    };

    static std::shared_ptr<const void> ReadHolder(ArchiveReader& archive);

    static inline Current s_current{};
    ScopedValue<Current> m_scope;
};
