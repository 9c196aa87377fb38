#pragma once

#include <array>
#include <emmintrin.h>
#include <span>
#include <vector>

/// The yardstick of benchmarks/voices.cpp: its voice as one would write it in C++ for speed. It has four voices to a
/// register, renders a whole buffer of one group before the next, and works out nothing twice that can't change.
class HandWrittenVoices {
public:
    static constexpr int kFrames = 128;

    struct Sound {
        int attack, decay; ///< in samples
        float sustain;
        int release;
        float cutoff; ///< at the envelope's peak
        float resonance;
    };

    /// The frequencies are parts of half the sample rate, and come in fours. All keys go down at once.
    HandWrittenVoices(const Sound& sound, std::span<const float> frequencies);

    void ReleaseAll();
    void Render(std::span<float, kFrames> out);

private:
    /// Between two turns it is a straight line, and a turn is rare enough for a branch.
    struct Envelope {
        __m128 level, slope, floor, ceiling;
    };

    struct Section {
        __m128 d1, d2;
    };

    struct Group {
        __m128 phase, step;
        __m128i row; ///< where each voice's wave begins in the table
        Envelope envelope;
        Section first, second;
    };

    Envelope Turn(Envelope envelope) const;
    void Render(Group& group, __m128* mix) const;

    Sound m_sound;
    std::vector<Group> m_groups;
};
