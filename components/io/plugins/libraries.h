/// Where plug-ins are found. A schematic names one by its file name alone, so that opening it runs no code from
/// anywhere else.
#pragma once

#include <string>
#include <vector>

class Window;

/// The one that the user has chosen, and then those in which all hosts look.
std::vector<std::string> GetVstFolders(const std::string& chosen);

/// The path of the library of this name in the first of the folders that has it, be it further down, where packages
/// put theirs. Empty without one.
std::string FindLibrary(const std::vector<std::string>& folders, const std::string& name);

/// Lets the user pick one of the libraries in a folder; where the user may choose that too, also in the usual ones.
struct CDlgVstSelect {
    enum class Folder { Fixed, UsersChoice };

    std::string folder;
    Folder freedom;

    /// The file name; empty when none was chosen.
    std::string DoModal(Window* parent);
};
