#include "platform/system/programs.h"

#include "platform/text/encoding.h"
#include "platform/text/qt_text.h"

#include <QProcess>

#include <csignal>
#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace {

/// The child keeps none of our files, and none of our ways with signals. -1 when it can't be started.
pid_t Spawn(std::vector<std::string> words, int output)
{
    std::vector<char*> arguments;
    for (std::string& word : words)
        arguments.push_back((word = ToUtf8(word)).data());
    arguments.push_back(nullptr);

    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_adddup2(&files, output, STDOUT_FILENO);
    posix_spawn_file_actions_adddup2(&files, output, STDERR_FILENO);
    posix_spawn_file_actions_addopen(&files, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
    posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);

    sigset_t all, none;
    sigfillset(&all);
    sigemptyset(&none);
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setsigdefault(&attributes, &all);
    posix_spawnattr_setsigmask(&attributes, &none);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGDEF | POSIX_SPAWN_SETSIGMASK);

    pid_t child = -1;
    const int error = posix_spawnp(&child, arguments.front(), &files, &attributes, arguments.data(), environ);
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&files);
    return error == 0 ? child : -1;
}

/// False when `goesOn` ended it.
bool ReadToTheEnd(int file, const std::function<bool()>& goesOn)
{
    pollfd output{.fd = file, .events = POLLIN, .revents = 0};
    char unwanted[4096];
    for (ssize_t count = 1; count > 0;) {
        if (poll(&output, 1, 50) > 0)
            count = read(file, unwanted, sizeof unwanted);
        if (goesOn && !goesOn())
            return false;
    }
    return true;
}

} // namespace

std::vector<std::string> SplitCommandLine(std::string_view line)
{
    std::vector<std::string> words;
    bool inWord = false, quoted = false;
    for (size_t at = 0; at < line.size(); ++at) {
        if (!quoted && std::string_view(" \t\r\n").find(line[at]) != line.npos) {
            inWord = false;
            continue;
        }
        std::string& word = std::exchange(inWord, true) ? words.back() : words.emplace_back();
        const size_t quote = line.find_first_not_of('\\', at);
        if (quote == line.npos || line[quote] != '"') {
            word += line[at];
            continue;
        }
        const size_t backslashes = quote - at;
        const bool escaped = backslashes % 2 == 1, doubled = !escaped && quoted && line.substr(quote, 2) == "\"\"";
        word.append(backslashes / 2, '\\');
        if (escaped || doubled)
            word += '"';
        else
            quoted = !quoted;
        at = quote + doubled;
    }
    return words;
}

bool RunProgram(const std::vector<std::string>& words, const std::function<bool()>& goesOn)
{
    int ends[2];
    if (words.empty() || pipe2(ends, O_CLOEXEC) != 0)
        return false;
    const pid_t child = Spawn(words, ends[1]);
    close(ends[1]);
    if (!ReadToTheEnd(ends[0], goesOn) && child > 0)
        kill(child, SIGKILL);
    close(ends[0]);
    if (child > 0 && waitpid(child, nullptr, WNOHANG) == 0) // it may go on for long
        std::thread([child] { waitpid(child, nullptr, 0); }).detach();
    return child > 0;
}

void OpenWithDesktop(std::string_view target)
{
    // What begins with a dash is a file's name, and no option.
    const char* prefix = target.starts_with('-') ? "./" : target.starts_with("www.") ? "http://" : "";
    QProcess::startDetached("xdg-open", {prefix + ToQString(target)});
}
