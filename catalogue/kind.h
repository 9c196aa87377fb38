#pragma once

#include <cstdint>

/// Says what a component is. A schematic file stores this number ahead of each component. A file that names a kind,
/// as in `Kind::FloatAdd`, includes kinds.h.
enum class Kind : uint16_t;
