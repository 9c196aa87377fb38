/*
 * Opens a module file and exports it as either a program or a VST plug-in, with the path's stem
 * standing in for an empty title.
 */
#include "command.h"

#include "app/export/export.h"
#include "components/factory.h"
#include "platform/files/paths.h"

namespace {

void Run(Arguments& arguments)
{
    const bool asPlugin = arguments.Flag("--plugin");
    // Equal means both flags or neither, and both are refused.
    if (arguments.Flag("--program") == asPlugin)
        throw UsageError("It is either --program or --plugin");
    const std::string target = arguments.RequiredOption("-o");
    const std::string path = arguments.Operand();
    arguments.End();

    auto [header, synth] = OpenModuleFile(path, GetComponentFactory());
    // Has to happen before the export, since the plug-in's options are proposed from the title.
    if (header.title.empty())
        header.title = GetPathStem(path);
    if (asPlugin)
        ExportVst(synth->Root(), header, ProposePluginOptions(synth->Root(), header.title), target);
    else
        ExportExe(synth->Root(), header, target);
}

const Command command("export", "FILE.vlm --program|--plugin -o OUT",
                      "makes one file of a schematic: a program that starts as that instrument, or a VST plug-in", Run);

} // namespace
