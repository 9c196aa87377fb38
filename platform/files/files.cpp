#include "platform/files/files.h"

#include "platform/files/paths.h"
#include "platform/text/encoding.h"
#include "platform/text/qt_text.h"

#include <QDir>
#include <QSaveFile>
#include <QStandardPaths>

#include <csignal>
#include <filesystem>

namespace {

/// A file is read in one piece.
constexpr qint64 kLargestFile = 1 << 30;

std::string programFile;

QString QtPath(std::string_view path)
{
    return QString::fromStdString(NativePath(path));
}

[[noreturn]] void Fail(const char* verb, std::string_view path, const QString& reason)
{
    throw FileError(QString("Could not %1 %2: %3").arg(verb, QtPath(path), reason).toStdString());
}

/// A disk that fills up takes what it has room for, and says why only when it is given the rest.
bool WriteAll(QFileDevice& file, ByteSpan bytes)
{
    for (qint64 taken; !bytes.empty(); bytes = bytes.subspan(taken))
        if ((taken = file.write(AsText(bytes).data(), bytes.size())) <= 0)
            return false;
    return true;
}

bool IsDeviceOrPipe(std::string_view path)
{
    std::error_code ignored;
    return std::filesystem::is_other(NativePath(path), ignored);
}

} // namespace

bool FileExists(std::string_view path)
{
    return QFileInfo(QtPath(path)).isFile();
}

bool FolderExists(std::string_view path)
{
    return QFileInfo(QtPath(path)).isDir();
}

Bytes ReadFile(std::string_view path)
{
    if (path.empty()) // of which Qt would complain on the console
        throw FileError("No file was named.");
    QFile file(QtPath(path));
    if (!file.open(QIODevice::ReadOnly))
        Fail("read", path, file.errorString());

    // Read to the end instead of trusting the size: a pipe has none.
    Bytes bytes;
    bytes.reserve(file.size() <= kLargestFile ? file.size() : 0);
    char block[1 << 16];
    for (qint64 count; (count = file.read(block, sizeof block)) != 0;) {
        if (count < 0)
            Fail("read", path, file.errorString());
        if (file.size() > kLargestFile || bytes.size() + count > kLargestFile)
            Fail("read", path, "The file is too large");
        bytes.insert(bytes.end(), block, block + count);
    }
    return bytes;
}

void WriteFile(std::string_view path, ByteSpan bytes)
{
    // The commit takes no notice when it can't write what is still in a buffer.
    constexpr auto kMode = QIODevice::WriteOnly | QIODevice::Unbuffered;
    if (IsDeviceOrPipe(path)) {
        std::signal(SIGPIPE, SIG_IGN); // else a reader that leaves early would end the program
        if (QFile device(QtPath(path)); !device.open(kMode) || !WriteAll(device, bytes))
            Fail("write", path, device.errorString());
    } else if (QSaveFile file(QtPath(path)); !file.open(kMode) || !WriteAll(file, bytes) || !file.commit()) {
        Fail("write", path, file.errorString());
    }
}

bool CanWriteFile(std::string_view path)
{
    if (IsDeviceOrPipe(path)) // to open a pipe and close it again would tell its reader that all has come
        return QFileInfo(QtPath(path)).isWritable();
    return !path.empty() && QSaveFile(QtPath(path)).open(QIODevice::WriteOnly);
}

std::vector<std::string> FindFiles(std::string_view pattern)
{
    const QFileInfo place(QtPath(pattern));
    const QString filter = place.fileName() == "*.*" ? "*" : place.fileName().replace('[', "[[]");
    std::vector<std::string> names;
    if (!filter.isEmpty())
        for (const QString& name : place.dir().entryList({filter}, QDir::AllEntries | QDir::Hidden | QDir::System))
            names.push_back(FromQString(name));
    return names;
}

std::string FinderInAnyCase::Find(const std::string& path)
{
    const std::string folder = GetPathFolder(path);
    if (folder.empty() || QFileInfo::exists(QtPath(path)))
        return path;
    const std::string realFolder = Find(folder);
    const auto withoutCase = [](const std::string& name) { return QtPath(name).toCaseFolded().toStdString(); };
    const auto [listed, isNew] = m_names.try_emplace(realFolder);
    if (isNew)
        for (const std::string& name : FindFiles(JoinPath(realFolder, "*")))
            listed->second.emplace(withoutCase(name), name);
    const auto found = listed->second.find(withoutCase(GetPathFileName(path)));
    return found == listed->second.end() ? path : ToUtf8(realFolder) + path[folder.size()] + ToUtf8(found->second);
}

void MakeExecutable(std::string_view path)
{
    QFile file(QtPath(path));
    if (!file.setPermissions(file.permissions() | QFile::ExeOwner | QFile::ExeGroup | QFile::ExeOther))
        Fail("mark as a program", path, file.errorString());
}

bool CreateFolders(std::string_view folder)
{
    if (FolderExists(folder))
        return true;
    QDir().mkpath(QtPath(folder));
    return false;
}

std::string GetFullPath(std::string_view path)
{
    return QFileInfo(QtPath(path)).absoluteFilePath().toStdString();
}

std::string GetProgramFile()
{
    return programFile.empty() ? QFile::symLinkTarget("/proc/self/exe").toStdString() : programFile;
}

void SetProgramFile(std::string path)
{
    programFile = std::move(path);
}

std::string GetHomeFolder()
{
    return QDir::homePath().toStdString();
}

std::string GetPluginFolder()
{
    return GetPathFolder(GetProgramFile());
}

std::string GetCacheFolder()
{
    return JoinPath(QStandardPaths::writableLocation(QStandardPaths::GenericCacheLocation).toStdString(), "velomander");
}

std::string GetStateFolder()
{
    const char* chosen = std::getenv("XDG_STATE_HOME");
    return JoinPath(chosen && *chosen == '/' ? chosen : JoinPath(GetHomeFolder(), ".local/state"), "velomander");
}
