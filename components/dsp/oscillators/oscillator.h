#pragma once

#include "engine/streams/stream_component.h"

/// Its text keeps a phase in "var", by the steps in code_text.h.
class Oscillator : public CInstDynBase2 {
public:
    using CInstDynBase2::CInstDynBase2;

protected:
    void AllocateExtra(DataLayout& layout) override { layout.AddPhase(GetVariableOffset("var")); }
};
