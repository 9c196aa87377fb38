#pragma once

#include "platform/audio/pcm_stream.h"

#include <memory>

/// An ordinary sound output on the JACK server, at the server's own rate.
PcmError OpenJackStream(const PcmStreamRequest& request, std::unique_ptr<PcmStream>& stream);
