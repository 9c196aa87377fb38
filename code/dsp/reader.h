#pragma once

/// The grammar of the DSP code language.

#include "code/dsp/declarations.h"
#include "code/token_reader.h"

#include <functional>

class DspTranslator;

/// Is told what a text declares, once that is read, and answers the translator that takes its statements.
using DspStart = std::function<DspTranslator&(const DspDeclarations& declarations)>;

/// Reads as much of a text as fits, and hands each step on at once. All words are pieces of the text.
TextRemarks ReadDspCode(std::string_view text, const DspStart& start = {});
