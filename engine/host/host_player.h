#pragma once

#include "engine/host/bounce_clock.h"
#include "platform/midi/message_queue.h"
#include "platform/threads/scheduling.h"
#include "platform/threads/ui_thread.h"
#include "platform/threads/waitable_counter.h"
#include "plugin/block.h"

class CSynth;
class HostValues;
class StreamEngine;
struct HostInputs;
struct MidiMessage;

struct HostBlock {
    std::span<const float* const> inputs;
    std::span<float* const> outputs;
    int frames;
    Transport transport;
    const MidiBlock& midiIn;
    MidiBlock& midiOut;
    /// The host has left changes for the player's `catchUp`, which must come before the first frame.
    bool hasChanges = false;
    /// For all waits for the user-interface thread together. What isn't done by then acts later.
    std::chrono::nanoseconds patience{};
};

/// Plays a schematic for a host, block by block. What the schematic says back goes to the Host of model/host.h.
///
/// Events belong to the user-interface thread, so a block is cut at each, and the audio thread waits there until it has
/// been delivered. All else that happens now and then happens on a grid of the player's own, and so do the ticks of
/// timers in a bounce. So it makes no difference to the sound how a host cuts its blocks.
class HostPlayer {
public:
    /// The most frames that are rendered at a time; as many as in an offline player's buffers, so that a bounce sounds
    /// like a render.
    static constexpr int kGrid = 128;

    /// On the user-interface thread, as is all but Process.
    explicit HostPlayer(
        CSynth& synth, std::function<void()> catchUp = [] {});

    void SetSampleRate(int rate);
    /// Ends all voices and clears what rings on.
    void Restart();
    /// It leaves with the block that is being played, or else with the next.
    void SendMidi(const MidiMessage& message);

    /// On the host's audio thread, which may be the user-interface thread itself.
    void Process(const HostBlock& block) noexcept;
    /// On the same thread, when the host has stopped calling: the bounce may be over.
    void Rest() noexcept;

private:
    bool FollowTransport(const Transport& transport, int frame) noexcept;
    void AwaitDelivery() noexcept;
    void Render(const HostBlock& block, int first, int frames) noexcept;
    void Deliver();
    void KeepTime();

    CSynth& m_synth;
    StreamEngine& m_engine;
    HostValues& m_values;
    HostInputs& m_inputs;
    std::function<void()> m_catchUp;

    const ThreadId m_uiThread = ThisThread();
    MessageQueue m_midiIn, m_midiOut;
    Doorbell m_bell{[this] { Deliver(); }};
    std::atomic<uint32_t> m_deliveriesAsked = 0;
    Counter m_deliveriesDone;
    std::atomic<int> m_framesIntoGrid = 0;
    std::atomic<bool> m_isBouncing = false, m_bounceBegins = false;
    BounceClock m_bounceClock;

    // The audio thread's.
    Transport m_expected;
    std::chrono::nanoseconds m_patience{};
    Bytes m_message;
};
