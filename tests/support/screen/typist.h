#pragma once

#include <string_view>

class Window;

/// Presses a key for each character, wherever the window has the keyboard or a menu is open. '\n' is Enter, and '\t'
/// and '\b' are their keys. The event loop turns after each.
void Type(Window& window, std::string_view keys, std::string_view clipboard = {});

// The keys without a character.
inline constexpr char kEscapeKey[] = "\x1B", kDownKey[] = "\x01", kRightKey[] = "\x02", kBackTabKey[] = "\x03";
inline constexpr char kPasteKey[] = "\x04", kSaveKey[] = "\x05";
