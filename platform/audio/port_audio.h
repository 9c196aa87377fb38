#pragma once

#include "platform/audio/pcm_stream.h"

#include <memory>
#include <string>
#include <vector>

/// The output devices of PortAudio's default host, the default device first. A position in this list is a device id.
std::vector<std::string> PortAudioDeviceNames();

PcmError OpenPortAudioStream(const PcmStreamRequest& request, std::unique_ptr<PcmStream>& stream);
