#pragma once

#include <string>
#include <string_view>

/// Paths as schematics hold them: either kind of slash separates.

/// What stands before the last separator; empty when there is none.
std::string GetPathFolder(std::string_view path);

/// What stands after the last separator; all of it when there is none.
std::string GetPathFileName(std::string_view path);

/// The same without its extension.
std::string GetPathStem(std::string_view path);

/// Cuts the extension, from the last dot on, off a name and returns it; empty when there is no dot.
std::string SplitExtension(std::string& name);

std::string JoinPath(std::string_view folder, std::string_view name);

/// The path as the file system wants it: forward slashes, UTF-8.
std::string NativePath(std::string_view path);
