#pragma once

#include "code/dsp/declarations.h"

#include <string_view>

class DspTranslator;

/// The grammar of the DSP code language. Both functions read for as long as the text fits and answer what is left.

std::string_view ReadDspDeclarations(std::string_view text, DspDeclarations& declarations);
std::string_view ReadDspBody(std::string_view text, const DspDeclarations& declarations, DspTranslator& translator);
