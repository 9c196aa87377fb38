#pragma once

#include "asm/reading/text_stop.h"
#include "code/dsp/options.h"

#include <optional>
#include <string>
#include <string_view>

/// What the DSP code compiler makes of a text.
struct DspTranslation {
    /// In the assembler language.
    std::string text;

    /// Where the statement or block begins that doesn't fit the language. What stands before it was translated.
    std::optional<TextStop> stop;

    /// Why the code must not run, in words for the user. The text then holds the inputs and outputs only.
    std::optional<std::string> refusal;
};

/// Translates the DSP code language into the assembler language, in one pass:
///
///     streamin in; streamout out;      // inputs, outputs and variables come first
///     float level, line[100];          // every value is four lanes and is kept from sample to sample
///     stage(0) { level = 1; }          // 0 runs at the start; 1 (the default), 2 and 3 run on every sample
///     hop(16) { level = level*0.99; }  // on every 16th sample
///     loop(4) { out = out + in; }      // four times a sample
///     line[3] = sin1(in) & (in > 0);   // a comparison gives a mask
DspTranslation CompileEasyCode(std::string_view text, DspOptions options = DspOptions::Current());
