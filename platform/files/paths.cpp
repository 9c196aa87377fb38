#include "platform/files/paths.h"

#include "platform/text/encoding.h"
#include "platform/text/text.h"

namespace {

constexpr std::string_view kSeparators = "/\\";

} // namespace

std::string GetPathFolder(std::string_view path)
{
    const size_t last = path.find_last_of(kSeparators);
    return std::string(path.substr(0, last == path.npos ? 0 : last));
}

std::string GetPathFileName(std::string_view path)
{
    return std::string(path.substr(path.find_last_of(kSeparators) + 1));
}

std::string GetPathStem(std::string_view path)
{
    std::string name = GetPathFileName(path);
    SplitExtension(name);
    return name;
}

std::string SplitExtension(std::string& name)
{
    const size_t dot = name.rfind('.');
    if (dot == name.npos)
        return {};
    std::string extension = name.substr(dot);
    name.resize(dot);
    return extension;
}

std::string JoinPath(std::string_view folder, std::string_view name)
{
    if (folder.empty())
        return std::string(name);
    // Each half may be in another encoding.
    return ToUtf8(folder.substr(0, folder.find_last_not_of(kSeparators) + 1)) + '/' +
           ToUtf8(name.substr(std::min(name.find_first_not_of(kSeparators), name.size())));
}

std::string NativePath(std::string_view path)
{
    return ReplaceAll(ToUtf8(path), "\\", "/");
}
