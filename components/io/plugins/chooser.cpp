#include "components/io/plugins/chooser.h"

#include "platform/files/paths.h"
#include "platform/widgets/form.h"

#include <filesystem>
#include <map>
#include <ranges>

namespace {

/// Their paths, by their names. Of two with one name, the first in the alphabet counts.
std::map<std::string, std::string> ListLibraries(const std::string& folder)
{
    namespace fs = std::filesystem;
    constexpr int kDeepest = 2;
    std::map<std::string, std::string> libraries;
    std::error_code error;
    for (fs::recursive_directory_iterator entry(NativePath(folder), fs::directory_options::skip_permission_denied,
                                                error);
         !error && entry != end(entry); entry.increment(error)) {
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

} // namespace

std::string FindLibrary(const std::string& folder, const std::string& name)
{
    return ListLibraries(folder)[NativePath(name)];
}

std::string CDlgVstSelect::DoModal(Window* parent)
{
    const auto listNames = [this] {
        std::vector<std::string> names;
        std::ranges::copy(std::views::keys(ListLibraries(folder)), std::back_inserter(names));
        return names;
    };
    std::string name;
    Form form{"Choose a plug-in", {{"Plug-in", Form::List{name, listNames}}}, "Load"};
    if (freedom == Folder::UsersChoice)
        form.rows.push_back({"Folder", Form::Folder{folder}});
    return form.Run(parent) ? name : "";
}
