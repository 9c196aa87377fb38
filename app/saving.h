/// What both the editor and the player say about files.
#pragma once

#include <functional>
#include <string>

class Window;
struct DocumentFile;

/// Tells the user what went wrong with a file, and answers whether nothing did.
bool TryWithFile(const std::string& path, const std::function<void()>& work);

/// Asks about unsaved changes. False when the user wants to go on with them, or they couldn't be saved.
bool MayDiscard(Window& window, const std::string& name, const std::function<bool()>& save);

/// Asks about a file that another window or program has written since the document last read or wrote it. The first
/// answer is the caller's.
enum class Replacing { Otherwise, Yes, No };
Replacing MayReplace(Window& window, const DocumentFile& file, const std::string& otherwise);
