#pragma once

#include "platform/audio/pcm_stream.h"

#include <memory>
#include <string>
#include <vector>

/// The output devices of PortAudio's default host, the default device first. Asking again costs something only when a
/// sound card or a sound server has come or gone; it can't see that while a stream is open.
std::vector<std::string> PortAudioDeviceNames();

/// The request's own number for the device isn't used.
PcmError OpenPortAudioStream(const std::string& device, const PcmStreamRequest& request,
                             std::unique_ptr<PcmStream>& stream);
