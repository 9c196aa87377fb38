#include "support/fixtures.h"

#include "platform/files/files.h"
#include "platform/text/numbers.h"
#include "platform/text/text.h"
#include "platform/threads/clock.h"
#include "platform/threads/ui_thread.h"

#include <cstdlib>
#include <filesystem>
#include <mutex>
#include <spawn.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>
#include <utility>

namespace {

std::mutex messagesLock;
std::vector<std::string> messages;

} // namespace

ScratchFolder::ScratchFolder() : m_path(std::filesystem::temp_directory_path() / "velomander-XXXXXX")
{
    if (!mkdtemp(m_path.data()))
        throw std::runtime_error("No scratch folder: " + m_path);
}

ScratchFolder::~ScratchFolder()
{
    std::error_code ignored;
    std::filesystem::remove_all(m_path, ignored);
}

ScratchHome::ScratchHome()
{
    for (const char* variable : {"XDG_CONFIG_HOME", "XDG_CACHE_HOME", "XDG_STATE_HOME", "XDG_RUNTIME_DIR"})
        setenv(variable, Path().c_str(), 1);
}

std::string TestFile(const std::string& name)
{
    return TESTS_FOLDER "/" + name;
}

bool RunWorkbench(const std::vector<std::string>& arguments)
{
    std::vector<std::string> words = {std::filesystem::path(GetProgramFile()).replace_filename("workbench")};
    words.insert(words.end(), arguments.begin(), arguments.end());
    std::vector<char*> pointers;
    for (std::string& word : words)
        pointers.push_back(word.data());
    pointers.push_back(nullptr);

    pid_t child = 0;
    int status = 0;
    return posix_spawn(&child, pointers[0], nullptr, nullptr, pointers.data(), environ) == 0 &&
           waitpid(child, &status, 0) == child && status == 0;
}

std::vector<std::string> TakeMessages()
{
    const std::scoped_lock lock(messagesLock);
    return std::exchange(messages, {});
}

void KeepMessage(const std::string& text)
{
    const std::scoped_lock lock(messagesLock);
    messages.push_back(text);
}

bool WaitUntil(const std::function<bool()>& condition)
{
    for (const auto start = Clock::now(); SecondsSince(start) < 30;) {
        RunPendingUiWork();
        if (condition())
            return true;
        std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    return false;
}

int CountFromEnvironment(const char* variable, int usual)
{
    const char* text = std::getenv(variable);
    return text ? LeadingInt(text) : usual;
}

std::string ToHex(ByteSpan bytes)
{
    std::string digits;
    for (const uint8_t byte : bytes)
        digits += Format("%02x", byte);
    return digits;
}

Bytes FromHex(std::string_view digits)
{
    const std::string packed = ReplaceAll(digits, " ", "");
    Bytes bytes;
    for (size_t at = 0; at < packed.size(); at += 2)
        bytes.push_back(std::stoi(packed.substr(at, 2), nullptr, 16));
    return bytes;
}
