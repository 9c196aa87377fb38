#pragma once

#include "engine/offline/midi_file.h"
#include "engine/offline/offline_hardware.h"
#include "platform/threads/timer.h"

class CSynth;

/// Plays a schematic into memory, on the calling thread and as fast as it can; the same schematic gives the same bytes.
/// While a player lives, all devices are the offline ones and timers keep its time.
class OfflinePlayer {
public:
    /// Adds the device components that are missing, and starts them. Throws std::runtime_error when the schematic has
    /// no audio output, or can't be played with this setup.
    explicit OfflinePlayer(CSynth& synth, const OfflineSetup& setup = {});

    /// The next so many seconds. The messages' times count from now; each goes to the schematic's first MIDI In before
    /// the first buffer that begins no earlier. A Direct Sound Out gives 16-bit stereo, whatever the setup says.
    Wave Play(double seconds, std::span<const TimedMidi> midi = {});

private:
    void PlayBuffer();

    SimulatedTime m_time;
    OfflineHardware m_hardware;
    HardwareScope m_scope{m_hardware};
    int m_sampleRate;
    Wave m_unclaimed; ///< what has been played and not yet handed out
    int64_t m_framesPlayed = 0;
};

/// Until the end of both, and two seconds more for what rings on.
double SecondsToHearAll(const Wave& input, std::span<const TimedMidi> midi);
