// write_examples FOLDER: follows every example's recipe and saves what comes of it.

#include "example.h"
#include "routes.h"

#include "components/factory.h"
#include "model/contents/arrangement.h"
#include "model/file/module_file.h"
#include "model/schematic_view.h"
#include "platform/application.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/messages.h"

#include <cmath>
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

/// All of a module fits the editor's first window, unless it would be too small to read.
void FitZoom(CInstCustom& module)
{
    constexpr PointF kPaper{1008, 694};
    constexpr float kLeastToRead = 6;
    const PointF extent = ToPointF(GetExtent(module));
    const float fitting = std::floor(std::min(kPaper.x / extent.x, kPaper.y / extent.y));
    module.SetZoom(std::clamp(fitting, kLeastToRead, kNaturalZoom));
}

/// An example that makes the program say anything to the user is a wrong one.
void Write(const Example& example, const std::string& folder)
{
    std::string messages;
    const MessageRedirect redirect([&](const std::string& text) { messages += text + '\n'; });

    CSynth synth(GetComponentFactory());
    Recipe root(synth);
    example.fill(root);
    root.Finish();
    synth.Root().ForEachModule([](CInstCustom& module) {
        RouteLinks(module);
        FitZoom(module);
    });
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
