#pragma once

#include "app/exe_doc.h"

/// What stands in for a window and a sound card: files in the user's cache folder.
struct Preview {
    std::string picture;
    std::string recording; ///< Empty where there is nothing to hear.
};

/// Draws the document's panel and, if it makes sound, has it play a short phrase. Throws ArchiveError and FileError.
Preview LeavePreview(CEXEDoc::Source source);
