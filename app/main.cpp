#include "app/exe_app.h"

#include <cstdio>

int main(int count, char** words)
{
    constexpr int kMisused = 2;
    try {
        const CommandLine commandLine(std::vector<std::string>(words + 1, words + count));
        if (commandLine.Has("help"))
            std::fputs(CommandLine::GetHelp().c_str(), stdout);
        else if (commandLine.Has("version"))
            std::puts("Velomander " VELOMANDER_VERSION);
        else
            return CEXEApp(commandLine).Run();
    } catch (const CommandLine::Error& error) {
        std::fprintf(stderr, "%s. Try --help.\n", error.what());
        return kMisused;
    }
}
