#include "platform/files/parse_path.h"

#include "platform/files/paths.h"
#include "platform/text/encoding.h"
#include "platform/text/text.h"

#include <cctype>

namespace {

std::string_view Unquoted(std::string_view text)
{
    return text.size() >= 2 && text.starts_with('"') && text.ends_with('"') ? text.substr(1, text.size() - 2) : text;
}

size_t DriveLength(std::string_view path)
{
    return path.size() >= 2 && path[1] == ':' && std::isalpha(static_cast<unsigned char>(path[0])) ? 2 : 0;
}

/// Without "." and "..". Nothing lies above the root, but something may above the start of a relative folder.
std::string Canonical(std::string_view folder)
{
    const size_t drive = DriveLength(folder);
    const std::string root(folder.substr(0, drive + folder.substr(drive).starts_with('\\')));
    std::vector<std::string_view> levels;
    for (size_t start = root.size(), end; (end = folder.find('\\', start)) != folder.npos; start = end + 1) {
        const std::string_view level = folder.substr(start, end - start);
        if (level == ".." && !levels.empty() && levels.back() != "..")
            levels.pop_back();
        else if (!level.empty() && level != "." && (level != ".." || root.empty()))
            levels.push_back(level);
    }
    std::string canonical = root;
    for (const std::string_view level : levels)
        canonical.append(level) += '\\';
    return canonical;
}

/// Each half may be in another encoding.
std::string Joined(std::string_view folder, std::string_view rest)
{
    return ReplaceAll(AddBackslash(ToUtf8(folder)), "/", "\\") + ToUtf8(rest);
}

} // namespace

void CParsePath::SetPath(std::string_view path, bool isFolder)
{
    const std::string text = ReplaceAll(Unquoted(path), "/", "\\");
    m_drive = text.substr(0, DriveLength(text));
    m_name = GetPathFileName(text.substr(m_drive.size()));
    m_folder = text.substr(m_drive.size(), text.size() - m_drive.size() - m_name.size());
    m_relative = !m_folder.empty() && !m_folder.starts_with('\\');

    // A name that begins with its only dot is a hidden file's, and "." and ".." are folders: none has an extension.
    const size_t dot = m_name.rfind('.');
    const bool hasExtension = dot != m_name.npos && dot > 0 && dot + 1 < m_name.size();
    m_extension = hasExtension ? SplitExtension(m_name).substr(1) : "";
    if (isFolder) {
        m_folder = AddBackslash(m_folder + m_name);
        m_name = m_extension = "";
    }
}

std::string CParsePath::MakeAbsolute(std::string_view base) const
{
    return m_relative && !base.empty() ? Canonical(Joined(base, GetFolder())) + ToUtf8(GetFileName()) : "";
}

std::string AddBackslash(std::string_view folder)
{
    return std::string(folder) + (folder.empty() || folder.ends_with('\\') || folder.ends_with('/') ? "" : "\\");
}

std::string ResolvePath(std::string_view path, std::string_view folder)
{
    const CParsePath parsed(path);
    if (parsed.IsRelative() && !folder.empty())
        return parsed.MakeAbsolute(folder);
    const bool isBareName = parsed.GetFolder().empty() && !parsed.GetFileName().empty();
    return isBareName ? Joined(folder, parsed.GetFileName()) : parsed.GetFullPath();
}
