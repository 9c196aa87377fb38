#pragma once

/// Runs three samples of generated code; true when ESP and the registers that a C++ caller relies on are as before.
extern "C" bool KeepsRegisters(const void* code, void* dataBlock);
