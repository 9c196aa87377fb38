#pragma once

/// The assembler language, in which stream components and users describe their work:
///
///     streamin in; streamout out; float gain=0.5;
///     movaps xmm0,in; mulps xmm0,gain; movaps out,xmm0;
///
/// Its statements are the rows of asm/forms/assembler_forms.cpp. For the user-interface thread.

#include "asm/reading/text_stop.h"
#include "asm/units/code.h"

#include <optional>

class CodeBuffer;

struct Assembly {
    std::unique_ptr<CCode> code; ///< never null
    std::optional<TextStop> stop;
};

/// A text that was assembled before costs only a clone, so components of one kind need share nothing themselves.
Assembly AssembleAsmCode(std::string_view text);

struct AsmLabel {
    std::string name;
    int stage;
    int32_t offset;
};

struct AsmSizes {
    std::array<int32_t, kStageCount> stages{};
    std::vector<AsmLabel> labels;
    std::optional<TextStop> stop;
};

/// The sizing pass alone.
AsmSizes MeasureAsmCode(std::string_view text);

/// Where in its text an instruction stands, by its place in the code.
int FindInText(std::string_view text, int stage, int32_t offset);

/// Appends a few instructions of the program's own, without comments, variables or other stages. Where the text isn't
/// that, the buffer is marked incomplete.
void AssembleAsmSnippet(std::string_view text, CodeBuffer& buffer);
