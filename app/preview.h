#pragma once

#include "app/player/exe_doc.h"

class Window;

/// What stands in for a window and a sound card: files in the user's cache folder.
struct Preview {
    std::string picture;
    std::string recording; ///< Empty where there is nothing to hear.
};

/// Draws the document's panel and, if it makes sound, has it play a short phrase. Throws ArchiveError and FileError.
Preview LeavePreview(CEXEDoc::Source source);

/// The same for the editor's window; answers the picture's path.
std::string LeavePicture(Window& editor, const CEXEDoc::Source& source);
