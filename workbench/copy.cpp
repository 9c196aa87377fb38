/*
 * Loads a module file with its synth in the AtRest role and writes it to a second path, keeping
 * the header that was loaded; the load comes first, so an exception there leaves the target alone.
 */
#include "command.h"

#include "components/factory.h"
#include "model/file/module_file.h"
#include "platform/files/files.h"

namespace {

void Run(Arguments& arguments)
{
    const std::string from = arguments.Operand();
    const std::string to = arguments.Operand();
    arguments.End();

    const LoadedModule loaded = OpenModuleFile(from, GetComponentFactory(), CSynth::Role::AtRest);
    WriteFile(to, SaveModuleFile(loaded.synth->Root(), loaded.header));
}

const Command command("copy", "IN.vlm OUT.vlm", "loads a schematic and saves it again", Run);

} // namespace
