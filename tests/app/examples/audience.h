#pragma once

#include "engine/offline/offline_hardware.h"
#include "platform/drawing/image.h"
#include "platform/threads/timer.h"
#include "support/sound/plugin_host.h"

class CSynth;

/// What is heard and seen of an example while a few notes are played.
struct Impression {
    PluginHost::Sound sound;
    std::optional<std::vector<Image>> panels; ///< of all modules, where they were seen
};

/// What differs, or nothing. Where one hasn't seen the panels, only the sound counts.
std::string DifferenceBetween(const Impression& a, const Impression& b);

/// Hears and sees schematics. Its sound card plays whenever it is told to, and timers keep its time.
class Audience {
public:
    Audience();

    /// Lets so many buffers go by.
    void Wait(int buffers);
    void StartTimersAnew() { m_time.emplace(); }

    Impression Attend(CSynth& synth);
    Impression Attend(PluginHost& plugin);

    /// Drags at random on the panel, wherever that is now, and chooses a program.
    void TurnKnobs(CSynth& synth, unsigned seed);

private:
    OfflineHardware m_card;
    HardwareScope m_scope{m_card};
    std::optional<SimulatedTime> m_time{std::in_place};
    PluginHost::Sound m_heard = PluginHost::Sound(2);
};
