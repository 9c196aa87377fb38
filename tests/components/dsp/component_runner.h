#pragma once

#include "asm/running/code_runner.h"
#include "support/schematic.h"

/// Runs the code of single components, without a compile: a test sets their inputs lane by lane.
class ComponentRunner : public SchematicTest {
protected:
    using Lanes = CodeRunner::Lanes;

    static CodeRunner RunnerOf(CInst& inst) { return CodeRunner(*inst.R2L_GetCode(inst.NewTriggerId(), 0)); }
    CodeRunner Start(Kind kind) { return RunnerOf(*root.Add(kind)); }

    /// Lane 0 of the first output.
    static std::vector<float> Record(CodeRunner& runner, int count)
    {
        std::vector<float> samples(count);
        runner.Render("out0", samples);
        return samples;
    }

    static void SetMask(CodeRunner& runner, std::string_view input, int lane, bool on)
    {
        runner.Bits(input)[lane] = on ? ~0u : 0;
    }
};
