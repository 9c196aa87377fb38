#pragma once

#include "platform/window/input.h"
#include "platform/window/menu.h"

class EditorWnd;

/// Something that the user can ask for, by a menu or by a key. Without a text it is a dividing line.
struct Command {
    std::string text;
    std::string keys; ///< "Ctrl+C Ctrl+Insert": the menu names the first
    std::function<void()> run;
    std::function<bool()> enabled; ///< else always
    std::function<bool()> ticked;
    std::function<std::vector<MenuItem>()> choices; ///< a submenu, in the place of `run`
    std::string help;

    Command With(std::string explanation) &&
    {
        help = std::move(explanation);
        return std::move(*this);
    }

    bool IsEnabled() const { return choices ? !choices().empty() : !enabled || enabled(); }
    bool HasKey(const KeyEvent& key) const;
};

using Commands = std::vector<Command>;

/// Each is run as an act of the editor.
std::vector<MenuItem> ToMenuItems(const Commands& commands, EditorWnd& editor);
