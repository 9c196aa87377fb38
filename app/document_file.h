#pragma once

#include <cstdint>
#include <string>

/// The file that a document belongs to, as the document last read or wrote it.
struct DocumentFile {
    std::string path;    ///< empty while it has none
    int64_t written = 0; ///< when, by the file system's clock; 0 is never

    /// As it is now.
    static DocumentFile At(std::string path);

    /// Whether another window or program has written it since. One that is gone has nothing to lose.
    bool HasChanged() const;
};
