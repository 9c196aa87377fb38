/*
 * Finds the command named by the first word, runs it with the words behind it, and turns the
 * outcome into the exit code: 0 when it returns, 1 for a failure, 2 for misuse. Without a known
 * command it prints the help.
 */
#include "command.h"

#include "platform/application.h"
#include "platform/text/encoding.h"

#include <cstdio>

namespace {

constexpr int kFailed = 1;
constexpr int kMisused = 2;

void PrintHelp(std::FILE* to)
{
    std::fputs("The workbench drives Velomander's own code without a window or a sound card.\n", to);
    for (const Command* command : Command::All())
        std::fprintf(to, "\n  workbench %s %s\n      %s\n", command->name, command->usage, command->summary);
}

int Run(const Command& command, Arguments arguments)
{
    try {
        // Made inside the try, so that a failure to start is reported like one of the command.
        const Application application(Application::Display::None);
        command.run(arguments);
        return 0;
    } catch (const UsageError& error) {
        // This handler has to stand before the one for std::exception, a base of UsageError, which
        // would otherwise take misuse for failure.
        std::fprintf(stderr, "%s\nusage: workbench %s %s\n", error.what(), command.name, command.usage);
        return kMisused;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", ToUtf8(error.what()).c_str());
        return kFailed;
    }
}

} // namespace

int main(int count, char** words)
{
    const std::string name = count > 1 ? words[1] : "";
    for (const Command* command : Command::All())
        if (name == command->name)
            return Run(*command, Arguments({words + 2, words + count}));

    // Help that was asked for goes to stdout and counts as success; a missing or unknown name gets
    // the same text on stderr.
    const bool asked = name == "--help";
    PrintHelp(asked ? stdout : stderr);
    return asked ? 0 : kMisused;
}
