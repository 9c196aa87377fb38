/// Menus as plain values. In their texts "&" marks the letter that chooses, "&&" is an ampersand, and a tab sets off
/// the name of a key.
#pragma once

#include "platform/text/text.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

class Image;

/// For a name that may hold ampersands.
inline std::string AsMenuText(std::string_view name)
{
    return ReplaceAll(name, "&", "&&");
}

struct MenuItem {
    std::string text;              ///< Without one, the item is a dividing line.
    std::function<void()> choose;  ///< Without one, the item is greyed.
    std::optional<bool> ticked;    ///< Without one, the item has no place for a tick.
    std::vector<MenuItem> submenu; ///< With one, the item opens it instead of being chosen.
    std::shared_ptr<const Image> picture;
    std::string help; ///< shown while the pointer rests on it
};

struct Menu {
    std::string title;
    std::function<std::vector<MenuItem>()> items; ///< Asked each time the menu opens, so it is never out of date.
};
