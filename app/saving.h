/// What both the editor and the player say about files.
#pragma once

#include <functional>
#include <string>

class Window;

/// Tells the user what went wrong with a file, and answers whether nothing did.
bool TryWithFile(const std::string& path, const std::function<void()>& work);

/// Asks about unsaved changes. False when the user wants to go on with them, or they couldn't be saved.
bool MayDiscard(Window& window, const std::string& name, const std::function<bool()>& save);
