#pragma once

#include <random>

/// Choices at random. The same seed makes the same ones.
class Dice {
public:
    explicit Dice(unsigned seed) : m_random(seed) {}

    int Below(int count) { return m_random() % count; }

    template <class Items>
    auto Any(const Items& items) -> decltype(items[0])
    {
        return items[Below(std::size(items))];
    }

private:
    std::mt19937 m_random;
};
