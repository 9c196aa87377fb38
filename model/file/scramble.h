#pragma once

#include "platform/bytes.h"

// A light veil over module files and over what an export holds: nobody shall read a schematic by accident.
Bytes Scrambled(ByteSpan data);
Bytes Unscrambled(ByteSpan data);
