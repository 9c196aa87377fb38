#pragma once

#include "platform/bytes.h"

#include <memory>
#include <string_view>

class QFile;

/// A file of which only those parts are read that are accessed.
class MappedFile {
public:
    /// Throws FileError.
    explicit MappedFile(std::string_view path);
    ~MappedFile();

    ByteSpan Content() const { return m_bytes; }

private:
    std::unique_ptr<QFile> m_file;
    ByteSpan m_bytes;
};
