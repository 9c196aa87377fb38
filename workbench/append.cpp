/*
 * Writes a program with a module file appended as its application entry to the path after -o, and
 * marks the result executable.
 */
#include "command.h"

#include "app/module_block.h"
#include "platform/files/files.h"

namespace {

void Run(Arguments& arguments)
{
    const std::string target = arguments.RequiredOption("-o");
    Bytes program = ReadFile(arguments.Operand());
    // The second operand: the call above has already taken the program's path off the list.
    const BlockEntry entry{std::string(kApplicationEntry), ReadFile(arguments.Operand())};
    arguments.End();

    AppendModuleBlock(program, {&entry, 1});
    WriteFile(target, program);
    MakeExecutable(target);
}

const Command command("append", "PROGRAM FILE.vlm -o INSTRUMENT",
                      "appends a module file to a copy of velomander, which then starts as that instrument", Run);

} // namespace
