#pragma once

/// Between the engine's floats and what drivers take. Everything here runs once per buffer on the audio thread.

#include "platform/audio/audio_driver.h"

#include <cstdint>
#include <span>

/// 0 for a type that we don't know.
int BytesPerSample(SampleType type);

/// Little-endian 16, 24 and 32-bit integers and 32-bit floats are read; any other type is silence.
void AsioConvertToFloat(std::span<float> destination, const void* source, SampleType type);

/// The same four types are written, and the other known ones get silence. Integers saturate at full scale.
void AsioConvertFromFloat(std::span<const float> source, void* destination, SampleType type);

/// Two channels as the 16-bit frames of Direct Sound, saturating at full scale.
void InterleaveToInt16(std::span<const float> left, std::span<const float> right, int16_t* destination);
