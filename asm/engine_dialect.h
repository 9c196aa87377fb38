#pragma once

/// The engine's own dialect, for the code that it writes around and between the components: one pass, no labels, no
/// comments, and names that are places in the data block already. Its statements are the rows of
/// asm/forms/engine_forms.cpp; some of them are strict about blanks.

#include "asm/reading/format.h"
#include "asm/reading/text_stop.h"

#include <cstdint>
#include <optional>
#include <vector>

class CodeBuffer;

struct NamedOffset {
    std::string name;
    int32_t offset;
};

/// Appends the code of a text. A name that isn't listed gets the offset -1. A text that stops marks the buffer
/// incomplete, so a caller that checks the buffer need not look at the answer.
std::optional<TextStop> AssembleText(std::string_view text, const std::vector<NamedOffset>& names, CodeBuffer& buffer);

/// What `float one=1.0;` declares. AssembleText only passes over it.
struct CALDecFloat {
    std::string name;
    float value;
};

std::vector<CALDecFloat> CollectAssemblyFloats(std::string_view text);

/// The colours of a text; a name has one if it is listed.
std::vector<CFormat> GetAssemblyFormats(std::string_view text, const std::vector<NamedOffset>& names);

/// Shows the user the instructions that a text becomes.
void ShowAssemblyListing(std::string_view text, const std::vector<NamedOffset>& names);

/// The bytes that AssembleText would append: for the distances of jumps.
int32_t MeasureAssembly(std::string_view text);

/// Copies one vector within the data block, through xmm0.
void AssembleCopy(int32_t fromOffset, int32_t toOffset, CodeBuffer& buffer);

/// The frame of a function for RunCode. Between the two, EBP holds the data block.
void AssemblePrologue(CodeBuffer& buffer);
void AssembleEpilogue(CodeBuffer& buffer);
