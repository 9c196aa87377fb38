#pragma once

/// Other programs. No shell takes part, so no character of a word has a meaning.

#include <functional>
#include <string>
#include <string_view>
#include <vector>

/// Blanks separate the words, except between double quotes. A quote itself is written \" or, between quotes, "".
/// Backslashes stand for themselves, but count in pairs before a quote.
std::vector<std::string> SplitCommandLine(std::string_view line);

/// Runs the program that the first word names, without input, and waits until it has closed its output, which is
/// thrown away. Asks `goesOn` meanwhile, and at a no kills the program. False when it can't be started.
bool RunProgram(const std::vector<std::string>& words, const std::function<bool()>& goesOn = {});

/// Hands a web address or a file to the program that the desktop has for it, and doesn't wait.
void OpenWithDesktop(std::string_view target);
