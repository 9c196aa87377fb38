#pragma once

/// The tables that all schematics of the process share. Each is built when it is first asked for, and never moves.

#include <cstdint>
#include <span>
#include <string>

inline constexpr int kSineTableSize = 65536;
inline constexpr int kPitchTableSize = 128;
inline constexpr int kWavetableWaves = 256;
inline constexpr int kWavetableWaveSize = 2048;
inline constexpr int kWavetableSize = kWavetableWaves * kWavetableWaveSize;

/// One period.
std::span<const float, kSineTableSize> SineTable();
std::span<const float, kSineTableSize> CosineTable();

/// The frequency of each MIDI note in hertz.
std::span<const double, kPitchTableSize> PitchTable();

/// Band-limited waves, one after the other: wave n holds the first n harmonics of the shape, so wave 0 is silent.
std::span<const float, kWavetableSize> SawWavetable();
/// Where wavetable_files.h finds its files. It is looked for when they are first needed.
void SetWavetableFolder(std::string (*find)());

/// The tables that an assembler text can name. The numbers are stored in files.
enum class SharedTable : uint8_t { None = 0, Sine = 1, Sawtooth = 2, Triangle = 3 };

/// Where a table lies in this run of the program; 0 for none.
int32_t TableAddress(SharedTable table);
