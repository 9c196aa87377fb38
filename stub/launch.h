#pragma once

#include "descriptor.h"

#include <array>
#include <memory>

/// The program that is appended to this library, as a file in memory. All instances share one, and so its pages.
/// Null when it can't be had.
std::shared_ptr<const Descriptor> UnpackProgram();

/// Starts it with the channel's socket, memory and bell, and with nothing else of the host's. Answers the process, or
/// 0.
pid_t Launch(const Descriptor& program, std::array<int, 3> channel);
