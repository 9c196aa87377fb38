#pragma once

#include "platform/bytes.h"

#include <functional>
#include <string>
#include <vector>

/// A new, empty folder that is removed with all it holds.
class ScratchFolder {
public:
    ScratchFolder();
    ~ScratchFolder();
    ScratchFolder(const ScratchFolder&) = delete;

    const std::string& Path() const { return m_path; }
    std::string operator/(const std::string& name) const { return m_path + '/' + name; }

private:
    std::string m_path;
};

/// Keeps a run away from the settings and caches of the user who started it.
class ScratchHome : ScratchFolder {
public:
    ScratchHome();
};

/// A file that is kept with the tests: TestFile("asm/gain.txt").
std::string TestFile(const std::string& name);

/// Runs the workbench of this build in a process of its own; answers whether it succeeded.
bool RunWorkbench(const std::vector<std::string>& arguments);

/// The messages to the user since the last call. A test that leaves one untaken fails.
std::vector<std::string> TakeMessages();
void KeepMessage(const std::string& text);

/// Turns the event loop until the condition holds; false when half a minute wasn't enough.
bool WaitUntil(const std::function<bool()>& condition);

/// How often a test tries something: a few times as a rule, and as often as the variable says for a long run.
int CountFromEnvironment(const char* variable, int usual);

std::string ToHex(ByteSpan bytes);
Bytes FromHex(std::string_view digits); ///< blanks between the bytes are allowed
