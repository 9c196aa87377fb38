#pragma once

#include "engine/streams/stream_component.h"

/// The base of the components whose symbols declare StreamDouble pins. To links these are ordinary streams; they differ
/// in their picture, and in an output's slot of four doubles.
class CInstDynBase2Double : public CInstDynBase2 {
public:
    explicit CInstDynBase2Double(const Placement& placement);

private:
    OutputSlot GetOutputSlot(int out) const override;
    void DrawBox(Graphics& graphics, float zoom, PointF at) const override;
};
