#pragma once

#include <string>
#include <string_view>

/// What sound and MIDI servers call this program.
const std::string& GetClientName();
/// For the devices that are opened from now on.
void SetClientName(std::string_view title);
