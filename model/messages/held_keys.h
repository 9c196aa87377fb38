#pragma once

#include "model/messages/midi_message.h"

#include <utility>
#include <vector>

/// What a device or a host has been told to press and not yet to let go. MidiWays knows it of the components.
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

    /// The messages that let go of it all.
    std::vector<MidiMessage> TakeReleases() { return std::exchange(m_releases, {}); }

private:
    std::vector<MidiMessage> m_releases;
};
