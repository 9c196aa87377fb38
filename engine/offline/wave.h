#pragma once

#include "platform/audio/audio_driver.h"
#include "platform/bytes.h"

/// Sound as a WAV file holds it: interleaved little-endian 16, 24 or 32-bit integers, or 32-bit floats.
struct Wave {
    int sampleRate = 44'100;
    int channels = 0;
    SampleType type = SampleType::Int16LSB;
    Bytes data;

    int BytesPerFrame() const;
    int Frames() const { return channels > 0 ? data.size() / BytesPerFrame() : 0; }
    std::vector<float> Channel(int channel) const;
    /// Cuts so many frames off the beginning.
    Wave TakeFront(int frames);
};

/// Throws FileError. A file that was cut short gives the frames that are left.
Wave ParseWaveFile(ByteSpan bytes);
Bytes MakeWaveFile(const Wave& wave);
