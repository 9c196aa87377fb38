#pragma once

#include <memory>
#include <string>

/// A folder that one program has to itself. The lock goes with the program, however that ends.
class FolderLock {
public:
    /// Waits for the program that has it. Null when there is no such folder.
    static std::unique_ptr<FolderLock> Take(const std::string& folder);
    /// Also null when another program has it.
    static std::unique_ptr<FolderLock> TryToTake(const std::string& folder);

    explicit FolderLock(int file) : m_file(file) {}
    ~FolderLock();
    FolderLock(const FolderLock&) = delete;

private:
    const int m_file;
};
