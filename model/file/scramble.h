#pragma once

#include "platform/bytes.h"

// A light veil over module files and over what an export holds: a schematic isn't readable by accident.
Bytes Scrambled(ByteSpan data);
Bytes Unscrambled(ByteSpan data);
