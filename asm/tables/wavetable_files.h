#pragma once

/// The two band-limited wavetables, and the files that keep them: nothing but the floats, wave 0 first.
///
/// A file that is whole is read. Otherwise the table is computed and written, if the folder allows it. An empty folder
/// name means no file at all.

#include <string_view>
#include <vector>

std::vector<float> LoadSawWavetableFile(std::string_view folder);
std::vector<float> LoadTriWavetableFile(std::string_view folder);
