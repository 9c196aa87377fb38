#pragma once

#include <string>

/// Computes an electric piano of three key zones, each soft and hard, and writes it as WAV files with loops and an SFZ
/// file into a folder below the current one. Answers that file's path.
std::string WriteTines();
