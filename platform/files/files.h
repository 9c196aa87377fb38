#pragma once

#include "platform/bytes.h"

#include <map>
#include <stdexcept>
#include <string>

/// Says which file and why, in words for the user.
class FileError : public std::runtime_error {
public:
    using runtime_error::runtime_error;
};

bool FileExists(std::string_view path);
bool FolderExists(std::string_view path);

/// Throws FileError.
Bytes ReadFile(std::string_view path);

/// Writes beside the target and renames, so the file is either the old one or all of the new one. A device or a pipe is
/// written to itself. Throws FileError.
void WriteFile(std::string_view path, ByteSpan bytes);

/// Whether WriteFile would get as far as writing.
bool CanWriteFile(std::string_view path);

/// The names in a folder that fit a filter with * and ?, in either case: "samples/*.wav". "*.*" fits every name.
std::vector<std::string> FindFiles(std::string_view pattern);

/// Finds files by paths from a system that ignores letter case. It lists each folder only once.
class FinderInAnyCase {
public:
    /// The path with the letter case that the file has here, or unchanged if there is no such file.
    std::string Find(const std::string& path);

private:
    std::map<std::string, std::map<std::string, std::string>> m_names; ///< by folder, and by themselves without case
};

/// Lets the file be started as a program. Throws FileError.
void MakeExecutable(std::string_view path);

/// Creates every missing level. Answers whether the folder was there before.
bool CreateFolders(std::string_view folder);

/// From the root on.
std::string GetFullPath(std::string_view path);

/// The running program's own file, and the folder that it lies in.
std::string GetProgramFile();
std::string GetPluginFolder();
/// A plug-in's program runs from memory, and takes the plug-in's file for its own.
void SetProgramFile(std::string path);

std::string GetHomeFolder();

/// The user's folder for what the program can make again.
std::string GetCacheFolder();
/// The user's folder for what the program wants to find again.
std::string GetStateFolder();
