#include "command.h"

#include "asm/assembler.h"
#include "asm/disassembler.h"
#include "asm/running/code_runner.h"
#include "asm/units/code_check.h"
#include "code/dsp/compiler.h"
#include "platform/files/files.h"
#include "platform/text/numbers.h"
#include "platform/text/text.h"

#include <cstdio>

namespace {

void PrintSizes(const CCode& code)
{
    std::puts("stages");
    for (int stage = 0; stage < kStageCount; ++stage)
        std::printf("  %d  %zu bytes\n", stage, code.Stage(stage).size());
}

void PrintVariables(const CCode& code)
{
    std::puts("\nvariables");
    for (const auto& var : code.Vars())
        std::printf("  ebp+%-6d %s\n", var->GetDataOffset(), var->Describe().c_str());
}

void PrintListing(const CCode& code)
{
    for (int stage = 0; stage < kStageCount; ++stage)
        if (!code.Stage(stage).empty())
            std::printf("\nstage %d\n%s", stage, ListWithBytes(code.Stage(stage)).c_str());
}

void PrintRun(CodeRunner& runner, float input, int samples)
{
    for (const std::string& name : runner.InputNames())
        runner.Set(name, input);
    runner.RunInit();

    std::puts("\noutputs");
    for (int sample = 0; sample < samples; ++sample) {
        runner.Run();
        for (const std::string& name : runner.OutputNames()) {
            const auto [a, b, c, d] = runner.Get(name);
            std::printf("  %d  %s  %.9g %.9g %.9g %.9g\n", sample, name.c_str(), a, b, c, d);
        }
    }
}

std::string Translate(const std::string& text, const std::string& path)
{
    const DspTranslation translation = CompileEasyCode(text);
    if (translation.stop)
        throw std::runtime_error(path + ", " + translation.stop->Describe());
    if (translation.refusal)
        throw std::runtime_error(path + ", " + translation.refusal->Describe());
    std::printf("translation\n  %s\n\n", ReplaceAll(TrimRight(translation.text), "\r\n", "\n  ").c_str());
    return translation.text;
}

void Assemble(Arguments& arguments)
{
    const bool isDspCode = arguments.Flag("--dsp");
    const auto input = static_cast<float>(arguments.NumberOption("--in").value_or(0));
    const int samples = TruncateToInt(arguments.NumberOption("--samples").value_or(1));
    const std::string path = arguments.Operand();
    arguments.End();

    const std::string text(AsText(ReadFile(path)));
    const Assembly assembly = AssembleAsmCode(isDspCode ? Translate(text, path) : text);
    if (assembly.stop)
        throw std::runtime_error(path + ", " + assembly.stop->Describe());
    if (const auto fault = CheckStack(*assembly.code))
        throw std::runtime_error(path + " has " + fault->Describe());

    CodeRunner runner(*assembly.code);
    PrintSizes(runner.Code());
    PrintVariables(runner.Code());
    PrintListing(runner.Code());
    PrintRun(runner, input, samples);
}

const Command command("asm", "FILE [--dsp] [--in X] [--samples N]",
                      "assemble a stream text (or translate DSP code first), list it, run it with X at every input",
                      Assemble);

} // namespace
