#pragma once

#include "engine/streams/stream_component.h"

/// A stream component that may have inputs which are Poly, Mono or Mono4 from the start, and tell their sources so.
class TypedInputs : public CInstDynBase2 {
public:
    using CInstDynBase2::CInstDynBase2;

    void Refresh() override { DemandTypes(); }
    void L2R_ReLinkAll(int id, int in) override;

private:
    void DemandTypes();
};
