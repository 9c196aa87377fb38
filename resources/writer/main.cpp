// write_resources FILE.cpp: follows every built-in module's recipe, and writes the source that embeds them all.

#include "built_in.h"

#include "components/factory.h"
#include "model/synth.h"
#include "platform/application.h"
#include "platform/files/files.h"
#include "platform/text/text.h"

#include <cstdio>

BuiltIn::BuiltIn(ModuleResource id, void (*fill)(Recipe&)) : id(id), fill(fill)
{
    All().push_back(this);
}

std::vector<const BuiltIn*>& BuiltIn::All()
{
    static std::vector<const BuiltIn*> all;
    return all;
}

namespace {

std::string Embed(const BuiltIn& builtIn)
{
    CSynth synth(GetComponentFactory());
    Recipe module(synth);
    builtIn.fill(module);
    module.Finish();

    const int id = static_cast<int>(builtIn.id);
    std::string source = Format("static const uint8_t bytes%d[] = {", id);
    for (const uint8_t byte : SaveModuleResource(synth.Root()))
        source += Format("%d,", byte);
    return source +
           Format("};\nstatic const Resource resource%d(\"%s\", %d, bytes%d);\n", id, kModuleResourceType, id, id);
}

} // namespace

int main(int count, char** words)
try {
    const Application application(Application::Display::None);
    std::string source = "#include \"platform/files/resources.h\"\n";
    for (const BuiltIn* builtIn : BuiltIn::All())
        source += Embed(*builtIn);
    WriteFile(count > 1 ? words[1] : "embedded.cpp", AsBytes(source));
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
