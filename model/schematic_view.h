#pragma once

#include "platform/drawing/geometry.h"

class CInst;

/// The window that shows a schematic, as far as the schematic knows it. Redraws are noted now and painted later.
class SchematicView {
public:
    virtual void RedrawAll() = 0;
    virtual void RedrawInst(const CInst& inst) = 0;
    virtual void RedrawRect(const Rect& pixels) = 0;

protected:
    ~SchematicView() = default;
};
