/*
 * Assembles a stream text, checks its stack use, then prints stage sizes, variables, a listing and
 * the outputs of a trial run. With --dsp the text is first translated from DSP code and the
 * translation shown. With --engine it goes another way, which lists the text and its floats and
 * runs nothing. A fault found in the text is thrown with the file's path in front, which ends the
 * command.
 */
#include "command.h"

#include "asm/assembler.h"
#include "asm/code_buffer.h"
#include "asm/disassembler.h"
#include "asm/engine_dialect.h"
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

void PrintListing(const CCode& code, bool onlyBytes)
{
    // Empty stages are skipped here, while PrintSizes still shows them with 0 bytes.
    for (int stage = 0; stage < kStageCount; ++stage)
        if (const ByteSpan bytes = code.Stage(stage); !bytes.empty())
            std::printf("\nstage %d%s\n", stage,
                        (onlyBytes ? HexDumpCode(bytes) : '\n' + ListWithBytes(bytes)).c_str());
}

/// In the colours of a terminal.
void PrintColoured(const std::string& text, const std::vector<CFormat>& formats)
{
    // The end of what is already written; text between two formats goes out uncoloured. The
    // formats have to come in order and without overlap, as each starts its gap at the end of the
    // one before.
    size_t printed = 0;
    for (const CFormat& format : formats) {
        const auto colour = static_cast<uint32_t>(format.colour);
        // The colour is taken apart as 0xRRGGBB: 0xFF8000 gives 255;128;0. Nothing masks the red
        // part, so the bits above it must be 0.
        std::printf("%s\x1b[38;2;%u;%u;%um%s\x1b[0m", text.substr(printed, format.start - printed).c_str(),
                    colour >> 16, colour >> 8 & 255, colour & 255,
                    text.substr(format.start, format.end - format.start).c_str());
        printed = format.end;
    }
    // The rest behind the last format, or the whole text when there are no formats.
    std::puts(text.substr(printed).c_str());
}

/// The engine's own dialect has no variables: a name is a place in the data block. Here each float gets one.
void ListEngineText(const std::string& text, const std::string& path)
{
    std::vector<NamedOffset> names;
    for (const CALDecFloat& declared : CollectAssemblyFloats(text)) {
        // The size is read before the push, so the first float lies at 0, the second at
        // kVectorBytes, the third at twice that.
        names.push_back({declared.name, static_cast<int32_t>(names.size()) * kVectorBytes});
        std::printf("ebp+%-6d %s=%g\n", names.back().offset, declared.name.c_str(), declared.value);
    }
    PrintColoured(text, GetAssemblyFormats(text, names));
    ShowAssemblyListing(text, names);
    // The assembled bytes go unused: this pass is there for the error it may report, which is
    // thrown only after the listing is out.
    CodeBuffer counter;
    if (const auto stop = AssembleText(text, names, counter))
        throw std::runtime_error(path + ", " + stop->Describe());
}

void PrintRun(CodeRunner& runner, float input, int samples)
{
    // Every input is set before RunInit, so that code of the init run already finds the values.
    for (const std::string& name : runner.InputNames())
        runner.Set(name, input);
    runner.RunInit();

    std::puts("\noutputs");
    for (int sample = 0; sample < samples; ++sample) {
        runner.Run();
        for (const std::string& name : runner.OutputNames()) {
            const auto [a, b, c, d] = runner.Get(name);
            // Nine significant digits are enough to tell any two floats apart.
            std::printf("  %d  %s  %.9g %.9g %.9g %.9g\n", sample, name.c_str(), a, b, c, d);
        }
    }
}

std::string Translate(const std::string& text, const std::string& path)
{
    const DspTranslation translation = CompileEasyCode(text);
    // Either result ends the command before anything is printed or assembled.
    if (translation.stop)
        throw std::runtime_error(path + ", " + translation.stop->Describe());
    if (translation.refusal)
        throw std::runtime_error(path + ", " + translation.refusal->Describe());
    // Only the printed copy is indented; the caller gets the translation unchanged. Trimming first
    // keeps a last line break from becoming a line of blanks.
    std::printf("translation\n  %s\n\n", ReplaceAll(TrimRight(translation.text), "\r\n", "\n  ").c_str());
    return translation.text;
}

void Assemble(Arguments& arguments)
{
    const bool isDspCode = arguments.Flag("--dsp"), isEngineText = arguments.Flag("--engine");
    const bool onlyBytes = arguments.Flag("--bytes");
    const auto input = static_cast<float>(arguments.NumberOption("--in").value_or(0));
    // With 0 or less, PrintRun does the init run and prints no outputs.
    const int samples = TruncateToInt(arguments.NumberOption("--samples").value_or(1));
    const std::string path = arguments.Operand();
    arguments.End();

    const std::string text(AsText(ReadFile(path)));
    // Asked before --dsp is looked at, so --engine wins when both are given.
    if (isEngineText)
        return ListEngineText(text, path);
    const Assembly assembly = AssembleAsmCode(isDspCode ? Translate(text, path) : text);
    if (assembly.stop)
        throw std::runtime_error(path + ", " + assembly.stop->Describe());
    // Has to come before the runner, which executes the code in this very process.
    if (const auto fault = CheckStack(*assembly.code))
        throw std::runtime_error(path + " has " + fault->Describe());

    CodeRunner runner(*assembly.code);
    // From here on the runner's code is shown, so the listing matches what is run.
    PrintSizes(runner.Code());
    PrintVariables(runner.Code());
    PrintListing(runner.Code(), onlyBytes);
    PrintRun(runner, input, samples);
}

const Command command("asm", "FILE [--dsp | --engine] [--bytes] [--in X] [--samples N]",
                      "assemble a stream text (or translate DSP code first), list it, run it with X at every input; "
                      "or list a text of the engine's own dialect",
                      Assemble);

} // namespace
