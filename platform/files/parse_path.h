#pragma once

#include <string>
#include <string_view>

/// A path as a schematic holds it, taken apart. This is only text: it knows drive letters, and its separator is the
/// backslash, which the file functions take as well as a slash.
class CParsePath {
public:
    explicit CParsePath(std::string_view path, bool isFolder = false) { SetPath(path, isFolder); }
    void SetPath(std::string_view path, bool isFolder = false);

    /// It has a folder, and that doesn't start at the root. A bare name isn't relative.
    bool IsRelative() const { return m_relative; }
    /// With the drive, and with a backslash at its end.
    std::string GetFolder() const { return m_drive + m_folder; }
    std::string GetFileName() const { return m_extension.empty() ? m_name : m_name + '.' + m_extension; }
    std::string GetFullPath() const { return GetFolder() + GetFileName(); }

    /// Behind a base folder, without "." and "..". Empty when it isn't relative, or there is no base.
    std::string MakeAbsolute(std::string_view base) const;

private:
    std::string m_drive, m_folder, m_name, m_extension;
    bool m_relative = false;
};

/// Unless the folder is empty, or ends with a separator.
std::string AddBackslash(std::string_view folder);

/// The file that a path means when relative ones and bare names start at a folder. An empty path stays empty.
std::string ResolvePath(std::string_view path, std::string_view folder);
