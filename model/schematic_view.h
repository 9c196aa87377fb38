#pragma once

#include "platform/drawing/geometry.h"

#include <optional>

class CInst;
class CInstCustom;

/// The window that shows a schematic, as far as the schematic knows it. Redraws are noted now and painted later.
class SchematicView {
public:
    virtual void RedrawAll() = 0;
    virtual void RedrawInst(const CInst& inst) = 0;
    virtual void RedrawRect(const Rect& pixels) = 0;
    /// Paints what has been noted, and handles no events meanwhile.
    virtual void PaintNow() = 0;

    virtual Size GetSize() const = 0;
    /// The pixels that show an area, given in grid squares from a module's position; none for a module that isn't
    /// shown.
    virtual std::optional<RectF> ToWindow(const CInstCustom& module, const RectF& area) const = 0;
    virtual Point ToScreen(Point pixel) const = 0;

    virtual void ToggleFullScreen() = 0;

protected:
    ~SchematicView() = default;
};
