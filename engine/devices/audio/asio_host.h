#pragma once

/// The program's one connection to a low-latency driver. It opens the driver, turns its buffers into floats and back,
/// and lets one engine root at a time, the owner, fill them. Call these on the user-interface thread.

#include "platform/audio/audio_driver.h"

#include <cstdint>
#include <span>
#include <string>
#include <vector>

/// One buffer of every open channel.
struct AudioBlock {
    std::span<const float* const> inputs;
    std::span<float* const> outputs;
    int frames = 0;
    int32_t position = 0; ///< counts samples from minus one buffer

    void Silence() const;
};

class AsioOwner {
public:
    /// The device is free: start it, if your schematic has a driver selected.
    virtual void OnAsioOffered() = 0;
    /// Fills every output, on the audio thread. It must not wait long: stopping the device waits for it.
    virtual void ProcessAsioBuffer(const AudioBlock& block) = 0;
    /// Once it has stopped, no callback is running.
    virtual void OnAsioStopped() = 0;

protected:
    ~AsioOwner() = default;
};

constexpr int kMaxAsioChannels = 32;

std::vector<std::string> AsioGetDriverNames();

/// Takes the device from any other owner. When the driver can't be started, says why and answers false.
bool AsioStart(AsioOwner& owner, int driverId);
/// Returns when the last buffer is done.
void AsioStop();
/// Stops a driver whose device has gone. Answers whether there was one.
bool AsioStopIfLost();
bool AsioRunsFor(const AsioOwner& owner);

/// Stops the device for its owner and offers it to another, if there is one.
void SetAsioSynth(AsioOwner* owner);
/// For an owner that is about to go.
void ReleaseAsioSynth(const AsioOwner& owner);

void AsioShowControlPanel();

// Of the open driver; zero or empty without one.
int AsioGetChannelCount(ChannelDirection direction);
std::string AsioGetChannelName(ChannelDirection direction, int channel);
float AsioGetSampleRate();
BufferSizes AsioGetBufferSizes();
