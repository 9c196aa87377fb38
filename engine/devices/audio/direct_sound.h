#pragma once

/// The Direct Sound back end: one ordinary 16-bit stereo stream, for machines without a low-latency driver. One engine
/// root at a time, the owner, fills it. Call these on the user-interface thread.

#include "platform/audio/pcm_stream.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

class DirectSoundOwner {
public:
    /// The stream is free: start it, if your schematic has a device selected.
    virtual void OnDirectSoundOffered() = 0;
    /// Fills the buffer, left first, on the audio thread. It must not wait long: stopping the stream waits for it.
    virtual void RenderDirectSound(std::span<int16_t> interleaved) = 0;
    /// Once it has stopped, no callback is running.
    virtual void OnDirectSoundStopped() = 0;

protected:
    ~DirectSoundOwner() = default;
};

constexpr int kDirectSoundRate = 44'100; ///< unless the device has a rate of its own
constexpr int kDirectSoundChannels = 2;
constexpr int kDirectSoundFrames = 256;

std::vector<std::string> GetDirectSoundDeviceNames();

namespace CDXLMain {

/// Takes the stream from any other owner. When it can't be started, says so and answers false.
bool StartDirectSound(DirectSoundOwner& owner, int deviceId);
/// Returns when the last buffer is done.
void StopDirectSound();
/// Stops a stream whose device has gone. Answers whether there was one.
bool StopIfLost();

} // namespace CDXLMain

bool DirectSoundRunsFor(const DirectSoundOwner& owner);
/// 0 without a stream.
float DirectSoundGetSampleRate();

/// Stops the stream for its owner and offers it to another, if there is one.
void SetDirectSoundSynth(DirectSoundOwner* owner);
/// For an owner that is about to go.
void ReleaseDirectSoundSynth(const DirectSoundOwner& owner);

namespace CDirectSound {

/// Checks the request before the hardware sees it.
PcmError OpenStream(const PcmStreamRequest& request, std::unique_ptr<PcmStream>& stream);
void Error(std::string_view prefix, PcmError error);

} // namespace CDirectSound
