/*
 * Prints a module file to standard output as UTF-8 text, the outline of its header first and that
 * of its synth behind it, with the synth opened in the AtRest role.
 */
#include "command.h"

#include "components/factory.h"
#include "model/file/module_file.h"
#include "model/file/outline.h"
#include "platform/text/encoding.h"

#include <iostream>

namespace {

void Run(Arguments& arguments)
{
    const std::string path = arguments.Operand();
    arguments.End();

    const LoadedModule loaded = OpenModuleFile(path, GetComponentFactory(), CSynth::Role::AtRest);
    std::cout << ToUtf8(Outline(loaded.header) + Outline(*loaded.synth));
}

const Command command("dump", "FILE.vlm", "shows a schematic as text", Run);

} // namespace
