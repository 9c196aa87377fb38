#pragma once

#include <map>
#include <utility>

/// Keeps what was asked for lately, in two generations: when the young one is full, the old one is forgotten and the
/// young one takes its place. What is asked for again moves back to the young.
template <typename Key, typename Value>
class RecentCache {
public:
    explicit RecentCache(std::size_t generationSize) : m_generationSize(generationSize) {}

    /// `key` need only compare with a `Key`, so that a hit copies nothing. The answer is good until the next call.
    template <typename KeyLike, typename Maker>
    const Value& Get(const KeyLike& key, Maker make)
    {
        if (const auto young = m_young.find(key); young != m_young.end())
            return young->second;
        if (m_young.size() >= m_generationSize)
            m_old = std::exchange(m_young, {});
        if (const auto old = m_old.find(key); old != m_old.end())
            return m_young.insert(m_old.extract(old)).position->second;
        return m_young.emplace(Key(key), make()).first->second;
    }

    void Clear()
    {
        m_young.clear();
        m_old.clear();
    }

private:
    std::size_t m_generationSize;
    std::map<Key, Value, std::less<>> m_young;
    std::map<Key, Value, std::less<>> m_old;
};
