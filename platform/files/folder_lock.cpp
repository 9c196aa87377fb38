#include "platform/files/folder_lock.h"

#include "platform/files/paths.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

static std::unique_ptr<FolderLock> Lock(const std::string& folder, int how)
{
    const int file = open(NativePath(folder).c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (file < 0)
        return nullptr;
    auto lock = std::make_unique<FolderLock>(file);
    int result;
    do
        result = flock(file, how);
    while (result != 0 && errno == EINTR);
    return result == 0 ? std::move(lock) : nullptr;
}

std::unique_ptr<FolderLock> FolderLock::Take(const std::string& folder)
{
    return Lock(folder, LOCK_EX);
}

std::unique_ptr<FolderLock> FolderLock::TryToTake(const std::string& folder)
{
    return Lock(folder, LOCK_EX | LOCK_NB);
}

FolderLock::~FolderLock()
{
    close(m_file);
}
