#pragma once

#include "model/inst.h"
#include "model/wiring/journey.h"

/// Asks the user whether a loop that keeps the window waiting shall go on. A schematic whose loop has no end could
/// neither be saved nor, if it starts by itself, be opened again.
class Patience {
public:
    explicit Patience(CInst& inst) : m_inst(inst) {}

    /// All loops of one cause end together, and the user is asked once.
    bool IsOver();

private:
    CInst& m_inst;
    Clock::time_point m_start = Clock::now();
    Journey::Cause m_cause;
};
