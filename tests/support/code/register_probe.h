#pragma once

#include "platform/memory/executable_memory.h"

/// Runs three samples of generated code; true when RSP and the registers that a C++ caller relies on are as before.
extern "C" bool KeepsRegisters(LowPtr<const MachineCode> code, LowPtr<uint8_t> dataBlock);
