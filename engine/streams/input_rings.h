#pragma once

#include "model/wiring/data_layout.h"
#include "platform/memory/low_memory.h"

#include <array>
#include <span>
#include <string>

class StreamEngine;

/// The sound that a device or a host hands in, a buffer at a time. The code finds each sample by its number. So it
/// hears the same one in all sections, and however often it runs for that sample.
class InputRings {
public:
    static constexpr int kFrames = BufferTask::kMostFrames;

    InputRings(const StreamEngine& engine, int channels) : m_engine(engine), m_rings(channels) {}

    /// Brings the place of the current sample in a ring of that size into EAX, in bytes.
    static std::string PlaceText();
    /// Loads the current sample of each channel into out0, out1...
    std::string Text(int outputs) const;

    /// With the engine lock held: the next frames, from `first` on in each channel. One call takes no more than a ring.
    void Fill(std::span<const float* const> channels, int first, int frames) noexcept;
    void Empty();

private:
    const StreamEngine& m_engine;
    LowArray<std::array<float, kFrames>> m_rings;
};
