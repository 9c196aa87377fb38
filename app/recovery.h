#pragma once

#include "app/document_file.h"
#include "model/file/module_file.h"
#include "platform/files/folder_lock.h"

#include <future>

/// What is left of a document when its program ends before it is closed: which file it was, and a copy of what wasn't
/// saved. Both lie in a folder of the document's own, in the user's state folder.
///
/// The program keeps that folder locked. One that isn't locked has been left by a crash, or by the end of the desktop.
class Recovery {
public:
    static Recovery Start(const DocumentFile& file);
    /// What other programs have left, the latest first. While these live, no other program finds it.
    static std::vector<Recovery> FindLeft();

    void SetFile(const DocumentFile& file) const;
    /// With its full path.
    DocumentFile GetFile() const;

    /// Writes the copy on a thread of its own.
    void Keep(ModuleContent content);
    bool IsWriting() const;

    bool HasCopy() const;
    std::string GetPathOfCopy() const;
    /// "27 December 2026, 14:32"
    std::string GetTimeOfCopy() const;
    void DropCopy() const;

    /// The document was closed.
    void Remove();

private:
    Recovery(std::string folder, std::unique_ptr<FolderLock> lock);
    void Wait() const;

    std::string m_folder;
    std::unique_ptr<FolderLock> m_lock;
    std::future<void> m_writing; ///< ends before the lock does
};
