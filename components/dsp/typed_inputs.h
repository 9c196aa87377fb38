#pragma once

#include "engine/streams/stream_component.h"

/// A stream component that may have inputs which are Poly, Mono or Mono4 from the start, and tell their sources so.
/// It is refreshed after loading.
class TypedInputs : public CInstDynBase2 {
public:
    explicit TypedInputs(const Placement& placement) : CInstDynBase2(placement) { QueueAfterLoad(); }

    void Refresh() override { DemandTypes(); }
    void L2R_ReLinkAll(int id, int in) override;

private:
    void DemandTypes();
};
