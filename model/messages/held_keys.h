#pragma once

#include "model/messages/midi_message.h"

#include <utility>
#include <vector>

/// The keys and pedals that a device or a host was told to press, and not yet to release. For components, MidiWays
/// keeps them.
class HeldKeys {
public:
    void Follow(const MidiMessage& message)
    {
        std::erase_if(m_releases, [&](const MidiMessage& release) {
            return release.IsOfSameKey(message) && release.port == message.port;
        });
        if (message.IsPress())
            m_releases.push_back(message.GetRelease());
    }

    /// The messages that release them all.
    std::vector<MidiMessage> TakeReleases() { return std::exchange(m_releases, {}); }

private:
    std::vector<MidiMessage> m_releases;
};
