#pragma once

/// What can be asked of the computer itself.

#include <array>
#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

/// The day of the week from 0 for Sunday, the day, the month from 1, the year, hour, minute, second and millisecond.
using LocalTime = std::array<uint16_t, 8>;
LocalTime GetLocalTime();

using MacAddress = std::array<uint8_t, 6>;
/// Of the network interfaces that have one, in the system's order. None when the system doesn't tell.
std::optional<std::vector<MacAddress>> GetMacAddresses();

/// Of the file system that the machine runs from, or else of the first other one on a fixed disk.
std::optional<uint32_t> GetVolumeSerial();

/// A file system's id in 32 bits. The serial of a FAT, such as "00A1-B2C3", stays what it is.
uint32_t FoldVolumeId(std::string_view id);
