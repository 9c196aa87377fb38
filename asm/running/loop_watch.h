#pragma once

/// Assembler that a user writes may have a loop that never ends. It would hold up the sound, and soon the window.
///
/// So the loader puts a call before each jump back, which counts the rounds. After many, the stub asks here whether the
/// code has stayed there for too long, and if so, returns to its caller in the middle of it. Only loops pay for that:
/// translated code has none, and of the program's own components only Poly to Mono has one, a round for four voices.

#include "platform/bytes.h"
#include "platform/scope.h"

#include <chrono>

/// A loop by its machine code, which is the same wherever it was copied to, and 0 for none.
using LoopNumber = size_t;

/// `call [r15]`, where the stub has the address.
inline constexpr uint8_t kCountRound[] = {0x41, 0xFF, 0x17};

/// Of the loop that ends there, with a jump back as the loader writes it.
LoopNumber NumberOfLoop(const uint8_t* end);

/// While it lives, code may stay in a loop for so long, unless the thread is a real-time one: for tests.
ScopedValue<std::chrono::nanoseconds> WithPatience(std::chrono::nanoseconds patience);
