#include "editor/window/command.h"

#include "editor/window/editor_wnd.h"
#include "platform/text/text.h"

namespace {

std::string NameOf(int key)
{
    using namespace VirtualKey;
    // clang-format off
    constexpr std::pair<int, const char*> kNames[] = {
        {kBackspace, "Backspace"}, {kEnter, "Enter"}, {kEscape, "Esc"}, {kInsert, "Insert"}, {kDelete, "Delete"},
        {kLeft, "Left"}, {kUp, "Up"}, {kRight, "Right"}, {kDown, "Down"},
    };
    // clang-format on
    for (const auto& [known, name] : kNames)
        if (known == key)
            return name;
    if (key >= kF1 && key <= kF11)
        return Format("F%d", key - kF1 + 1);
    return key >= 'A' && key <= 'Z' ? std::string(1, key) : "";
}

/// A sign goes by what is printed on its key, whatever it takes to type it in the user's layout.
std::string NameOf(const KeyEvent& key)
{
    const std::string name = NameOf(key.virtualKey);
    const auto [shift, control, alt] = key.modifiers;
    return std::string(control ? "Ctrl+" : "") + (alt ? "Alt+" : "") + (shift && !name.empty() ? "Shift+" : "") +
           (name.empty() ? std::string(1, key.character) : name);
}

} // namespace

bool Command::HasKey(const KeyEvent& key) const
{
    return std::ranges::count(SplitString(keys, " "), NameOf(key)) > 0;
}

std::vector<MenuItem> ToMenuItems(const Commands& commands, EditorWnd& editor)
{
    std::vector<MenuItem> items;
    for (const Command& command : commands) {
        MenuItem& item = items.emplace_back(command.text);
        item.help = command.help;
        if (!command.keys.empty())
            item.text += '\t' + SplitString(command.keys, " ").front();
        if (command.choices)
            item.submenu = command.choices();
        if (command.ticked)
            item.ticked = command.ticked();
        if (command.run && command.IsEnabled())
            item.choose = [&editor, command] {
                if (command.IsEnabled())
                    editor.Act(command.run);
            };
    }
    return items;
}
