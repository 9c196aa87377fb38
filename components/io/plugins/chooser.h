/// Where plug-ins are found. A schematic names one by its file name alone, so that opening it runs no code from
/// anywhere else.
#pragma once

#include <string>

class Window;

/// The path of the library of this name in the folder or below it, where packages put theirs. Empty without one.
std::string FindLibrary(const std::string& folder, const std::string& name);

/// Lets the user pick one of the libraries in a folder.
struct CDlgVstSelect {
    enum class Folder { Fixed, UsersChoice };

    std::string folder;
    Folder freedom;

    /// The file name; empty when none was chosen.
    std::string DoModal(Window* parent);
};
