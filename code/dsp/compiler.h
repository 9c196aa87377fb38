#pragma once

#include "code/token_reader.h"

/// What the DSP code compiler makes of a text.
struct DspTranslation : TextRemarks {
    /// In the assembler language.
    std::string text;

    /// Why the code must not run. The text then holds the inputs and outputs only.
    std::optional<TextStop> refusal;
};

/// Translates the DSP code language into the assembler language, in one pass:
///
///     streamin in; streamout out;      // inputs, outputs and variables come first
///     float level, line[100];          // every value is four lanes and is kept from sample to sample
///     stage(0) { level = 1; }          // 0 runs at the start; 1 (the default), 2 and 3 run on every sample
///     hop(16) { level = level*0.99; }  // on every 16th sample
///     loop(4) { out = out + in; }      // four times a sample
///     line[3] = sin1(in) & (in > 0);   // a comparison gives a mask
///
/// What stands before a stop is translated.
DspTranslation CompileEasyCode(std::string_view text);
