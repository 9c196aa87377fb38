#pragma once

#include "model/recipe.h"
#include "platform/bytes.h"

#include <random>
#include <string>
#include <vector>

/// A reader of data that may come from anywhere. Whatever it is given, it takes it or refuses it.
struct Reader {
    std::string_view name;
    /// Sound inputs, for the fuzzer to start from.
    std::vector<Bytes> (*makeSeeds)();
    /// Answers whether the input was taken.
    bool (*read)(ByteSpan input);
    /// For schematics: the input with more components and links. Throws for one that isn't taken.
    Bytes (*grow)(ByteSpan input, std::mt19937& random) = nullptr;
};

extern const Reader kModuleReader, kClippingReader, kWaveReader, kSfzReader, kPresetReader;

/// Makes the bytes a file in the folder of this run, and answers its path.
std::string PutInFile(const std::string& name, ByteSpan bytes);

void Fire(const LinkEnd& input);

/// A WAV file with a "smpl" chunk.
Bytes MakeLoopedWave();
