#pragma once

#include "platform/files/files.h"
#include "platform/messages.h"

/// For a component, which learns by the answer whether its path leads anywhere, and may try any. But where a file can be
/// opened and not be written, the disk is full, and that is for the user to know.
inline bool TryToWrite(const std::string& path, ByteSpan bytes)
{
    if (!CanWriteFile(path))
        return false;
    try {
        WriteFile(path, bytes);
        return true;
    } catch (const FileError& failure) {
        ShowMessage(failure.what());
        return false;
    }
}
