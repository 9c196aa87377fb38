#include "app/document_file.h"

#include "platform/files/paths.h"

#include <filesystem>

DocumentFile DocumentFile::At(std::string path)
{
    std::error_code missing;
    const auto time = std::filesystem::last_write_time(NativePath(path), missing);
    return {std::move(path), missing ? 0 : time.time_since_epoch().count()};
}

bool DocumentFile::HasChanged() const
{
    const int64_t now = At(path).written;
    return now != 0 && now != written;
}
