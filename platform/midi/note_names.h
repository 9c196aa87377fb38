#pragma once

#include <string_view>

/// "C4" is 60, and "Bb3" 58. What is no letter of a note counts as C.
int NoteOfName(std::string_view text);
