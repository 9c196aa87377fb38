#include "app/recovery.h"

#include "platform/files/archive.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/messages.h"

#include <filesystem>

using namespace std::chrono_literals;

namespace {

constexpr char kFile[] = "/file";

std::string GetParentFolder()
{
    return JoinPath(GetStateFolder(), "recovery");
}

/// The work goes on without a copy, but the user should know.
void WriteOrTell(const std::string& path, ByteSpan bytes)
{
    static std::once_flag told;
    try {
        WriteFile(path, bytes);
    } catch (const FileError& failure) {
        std::call_once(told, [&] {
            ShowMessage(std::string("If the program crashes, unsaved changes will be lost. ") + failure.what());
        });
    }
}

std::filesystem::file_time_type TimeOf(const std::string& path)
{
    std::error_code ignored;
    return std::filesystem::last_write_time(path, ignored);
}

} // namespace

Recovery::Recovery(std::string folder, std::unique_ptr<FolderLock> lock)
    : m_folder(std::move(folder)), m_lock(std::move(lock))
{
}

Recovery Recovery::Start(const DocumentFile& file)
{
    const std::string parent = GetParentFolder();
    CreateFolders(parent);
    const auto making = FolderLock::Take(parent); // or another program would find the new folder not yet locked
    std::string folder = JoinPath(parent, "document-XXXXXX");
    const bool isMade = mkdtemp(folder.data());
    Recovery started(folder, isMade ? FolderLock::TryToTake(folder) : nullptr);
    started.SetFile(file);
    return started;
}

std::vector<Recovery> Recovery::FindLeft()
{
    const std::string parent = GetParentFolder();
    const auto looking = FolderLock::Take(parent);
    std::vector<Recovery> left;
    for (const std::string& name : FindFiles(JoinPath(parent, "document-*"))) {
        const std::string folder = JoinPath(parent, name);
        if (auto lock = FolderLock::TryToTake(folder))
            left.push_back(Recovery(folder, std::move(lock)));
    }
    std::erase_if(left, [](Recovery& each) {
        const bool isOfUse = each.HasCopy() || FileExists(each.GetFile().path);
        if (!isOfUse)
            each.Remove();
        return !isOfUse;
    });
    std::ranges::sort(left, std::greater(), [](const Recovery& each) { return TimeOf(each.GetPathOfCopy()); });
    return left;
}

void Recovery::SetFile(const DocumentFile& file) const
{
    ArchiveWriter record;
    record.WriteText(file.path.empty() ? "" : GetFullPath(file.path));
    record.Write(file.written);
    WriteOrTell(m_folder + kFile, record.Written());
}

DocumentFile Recovery::GetFile() const
{
    DocumentFile file;
    try {
        const Bytes bytes = ReadFile(m_folder + kFile);
        ArchiveReader record(bytes);
        file.path = record.ReadText();
        std::memcpy(&file.written, record.ReadBytes(sizeof file.written).data(), sizeof file.written);
    } catch (const std::runtime_error&) { // the program ended before that was written
    }
    return file;
}

void Recovery::Keep(ModuleContent content)
{
    m_writing = std::async(std::launch::async, [path = GetPathOfCopy(), content = std::move(content)] {
        WriteOrTell(path, MakePlainFile(content));
    });
}

bool Recovery::IsWriting() const
{
    return m_writing.valid() && m_writing.wait_for(0s) != std::future_status::ready;
}

void Recovery::Wait() const
{
    if (m_writing.valid())
        m_writing.wait();
}

bool Recovery::HasCopy() const
{
    Wait();
    return FileExists(GetPathOfCopy());
}

std::string Recovery::GetPathOfCopy() const
{
    return m_folder + "/unsaved.vlm";
}

std::string Recovery::GetTimeOfCopy() const
{
    const auto time = std::chrono::file_clock::to_sys(TimeOf(GetPathOfCopy()));
    const std::time_t seconds = std::chrono::system_clock::to_time_t(time);
    char text[64] = "";
    std::strftime(text, sizeof text, "%-d %B %Y, %H:%M", std::localtime(&seconds));
    return text;
}

void Recovery::DropCopy() const
{
    Wait();
    std::error_code ignored;
    std::filesystem::remove(GetPathOfCopy(), ignored);
}

void Recovery::Remove()
{
    if (!m_lock)
        return;
    Wait();
    std::error_code ignored;
    std::filesystem::remove_all(m_folder, ignored);
    m_lock.reset();
}
