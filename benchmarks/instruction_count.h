#pragma once

#include <functional>

/// How many instructions the processor executes for a call. Unlike a time, that is the same on every machine.
/// It steps through them one by one, so a million take seconds.
int CountInstructions(const std::function<void()>& call);
