#include "components/io/plugins/libraries.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/text.h"
#include "platform/widgets/form.h"

#include <cstdlib>
#include <filesystem>
#include <map>
#include <ranges>

namespace {

using PathsByName = std::map<std::string, std::string>;

/// Of two with one name, the first in the alphabet counts.
PathsByName ListLibraries(const std::string& folder)
{
    namespace fs = std::filesystem;
    constexpr int kDeepest = 2;
    constexpr auto kOptions =
        fs::directory_options::skip_permission_denied | fs::directory_options::follow_directory_symlink;
    PathsByName libraries;
    std::error_code error;
    for (fs::recursive_directory_iterator entry(NativePath(folder), kOptions, error); !error && entry != end(entry);
         entry.increment(error)) {
        if (entry.depth() == kDeepest)
            entry.disable_recursion_pending();
        if (entry->path().extension() != ".so")
            continue;
        std::string& path = libraries[entry->path().filename()];
        if (path.empty() || entry->path().string() < path)
            path = entry->path();
    }
    return libraries;
}

/// And here the one in the first folder.
PathsByName ListLibraries(const std::vector<std::string>& folders)
{
    PathsByName libraries;
    for (const std::string& folder : folders)
        libraries.merge(ListLibraries(folder));
    return libraries;
}

} // namespace

std::vector<std::string> GetVstFolders(const std::string& chosen)
{
    std::vector<std::string> folders{chosen};
    const char* path = std::getenv("VST_PATH");
    std::ranges::copy(SplitString(path ? path : "", ":"), std::back_inserter(folders));
    for (const char* name : {".vst", ".lxvst"})
        folders.push_back(JoinPath(GetHomeFolder(), name));
    folders.insert(folders.end(), {"/usr/lib/vst", "/usr/lib/lxvst"});
    return folders;
}

std::string FindLibrary(const std::vector<std::string>& folders, const std::string& name)
{
    return ListLibraries(folders)[NativePath(name)];
}

std::string CDlgVstSelect::DoModal(Window* parent)
{
    const auto listNames = [this] {
        std::vector<std::string> names;
        std::ranges::copy(std::views::keys(ListLibraries(freedom == Folder::UsersChoice ? GetVstFolders(folder)
                                                                                        : std::vector{folder})),
                          std::back_inserter(names));
        return names;
    };
    std::string name;
    Form form{"Choose a plug-in", {{"Plug-in", Form::List{name, listNames}}}, "Load"};
    if (freedom == Folder::UsersChoice)
        form.rows.push_back({"Folder", Form::Folder{folder}});
    return form.Run(parent) ? name : "";
}
