// write_examples FOLDER: follows every example's recipe and saves what comes of it.

#include "example.h"
#include "routes.h"

#include "components/factory.h"
#include "model/file/module_file.h"
#include "platform/application.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/messages.h"

#include <cstdio>

Example::Example(ModuleHeader header, void (*fill)(Recipe&), std::source_location where)
    : name(GetPathStem(where.file_name())), header(std::move(header)), fill(fill)
{
    All().push_back(this);
}

std::vector<const Example*>& Example::All()
{
    static std::vector<const Example*> all;
    return all;
}

namespace {

/// An example that makes the program say anything to the user is a wrong one.
void Write(const Example& example, const std::string& folder)
{
    std::string messages;
    const MessageRedirect redirect([&](const std::string& text) { messages += text + '\n'; });

    CSynth synth(GetComponentFactory());
    Recipe root(synth);
    example.fill(root);
    root.Finish();
    synth.Root().ForEachModule(RouteLinks);
    const Bytes file = SaveModuleFile(synth.Root(), example.header);
    LoadModuleFile(file, GetComponentFactory());

    if (!messages.empty())
        throw RecipeError(messages);
    WriteFile(JoinPath(folder, example.name + ".vlm"), file);
}

} // namespace

int main(int count, char** words)
{
    const Application application(Application::Display::None);
    const std::string folder = count > 1 ? words[1] : ".";
    CreateFolders(folder);
    for (const Example* example : Example::All()) {
        try {
            Write(*example, folder);
        } catch (const std::exception& error) {
            std::fprintf(stderr, "examples/%s.cpp: %s\n", example->name.c_str(), error.what());
            return 1;
        }
    }
}
