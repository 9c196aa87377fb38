#pragma once

#include <functional>

class CInst;

/// Told of each component before an event changes what its record holds. Empty as a rule.
inline std::function<void(CInst& inst)> changeWatch;

inline void TellChangeWatch(CInst& inst)
{
    if (changeWatch)
        changeWatch(inst);
}
