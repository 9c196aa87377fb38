#pragma once

/// The grammar of the DSP code language.

#include "code/dsp/declarations.h"
#include "code/token_reader.h"

class DspTranslator;

/// What a program does next. Operands come before their operator, as the translator wants them.
struct DspStep {
    void (DspTranslator::*take)(std::string_view word);
    std::string_view word; ///< the number, the name or the symbol that it is about
};

/// A text as far as it was understood. Its words are pieces of that text.
struct DspReading : TextRemarks {
    DspDeclarations declarations;
    std::vector<DspStep> steps;
};

DspReading ReadDspCode(std::string_view text);
