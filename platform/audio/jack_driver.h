#pragma once

#include "platform/audio/audio_driver.h"

#include <memory>

/// Whether a JACK server answers that has a sound card. None is ever started on our behalf.
bool IsJackServerRunning();

/// A driver that is a client of the JACK server, with one channel for each of the server's physical ports.
std::unique_ptr<AudioDriver> MakeJackDriver();
