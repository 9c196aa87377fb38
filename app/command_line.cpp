#include "app/command_line.h"

#include "platform/text/text.h"

#include <algorithm>

namespace {

struct Switch {
    std::string_view name;
    const char* meaning;
};

constexpr Switch kSwitches[] = {
    {"play", "play the file: its front panel, with menus for sound, MIDI and zoom"},
    {"demo", "edit an unsaved copy; without a sound card, first leave the files described below"},
    {"nologo", "show the loading bar without the logo"},
    {"plugin", "how an exported plug-in starts the program that it holds; not for people"},
    {"help", "print this text"},
    {"version", "print the version"},
};

constexpr const char* kUsage = R"(usage: velomander [SWITCH...] [FILE.vlm]

Velomander builds and plays instruments, effects and small tools that are made of linked components.

)";

constexpr const char* kRemarks = R"(
A program with a module block appended plays that module and takes no file.
Without --play a file opens in the editor, and without a file the editor starts empty.
Without a display, pictures of the editor and the panel are left in the user's cache folder; what makes
sound also leaves ten seconds of a short phrase. Their paths are printed.

Keys: F11 switches full screen and Esc leaves it; Ctrl+K switches "PC Keyboard" in the MIDI In menu; Ctrl+Q quits.
)";

} // namespace

CommandLine::CommandLine(std::span<const std::string> words)
{
    for (const std::string& word : words) {
        if (word.starts_with('-')) {
            const std::string name = ToLower(word.substr(word.starts_with("--") ? 2 : 1));
            if (std::ranges::count(kSwitches, name, &Switch::name) == 0)
                throw Error("There is no switch " + word);
            m_switches.insert(name);
        } else if (m_file.empty()) {
            m_file = word;
        } else {
            throw Error("Only one file can be opened: " + m_file + " or " + word);
        }
    }
    if (Has("play") && m_file.empty() && !Has("help"))
        throw Error("--play needs a file");
}

std::string CommandLine::GetHelp()
{
    std::string help = kUsage;
    for (const Switch& each : kSwitches)
        help += Format("  --%-9s%s\n", each.name.data(), each.meaning);
    return help + kRemarks;
}
