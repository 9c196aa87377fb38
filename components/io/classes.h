#pragma once

#include "model/factory.h"

/// The components for MIDI, presets, the host, files and the system.
std::span<const ClassEntry> GetIoClasses();
