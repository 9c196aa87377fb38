/// What lies at a point of a module's grid.
#pragma once

#include "editor/editing/sync.h"

/// A connector, by its owner and its index: it may be built anew at any time.
struct PinRef {
    CInst* inst = nullptr;
    bool isOutput = false;
    int index = 0;

    /// Null once there is no such connector, or for one of the other side.
    CInstInput* Input() const { return inst && !isOutput && index < inst->InputCount() ? &inst->In(index) : nullptr; }
    CInstOutput* Output() const
    {
        return inst && isOutput && index < inst->OutputCount() ? &inst->Out(index) : nullptr;
    }
    Connector* Get() const { return isOutput ? static_cast<Connector*>(Output()) : Input(); }
};

std::vector<PinRef> PinsOf(CInst& inst);

struct Pick {
    enum What { Paper, Handle, Pin, PropertiesButton, Control, Body, ArrowHead, Bend, Link };

    What what = Paper;
    CInst* inst = nullptr;
    PinRef pin;
    CLink* link = nullptr;
    int bend = 0; ///< the one that was hit; on a link's line, the place in the list for a new one
};

Pick PickAt(CInstCustom& module, PointF at, const Selection& selection);

/// The component that has the handle for resizing, and that handle's middle.
CInst* FindSizeable(const Selection& selection);
PointF HandleOf(const CInst& inst);

/// Its ends, and these between them.
std::vector<PointF> CornersOf(const CLink& link, const std::vector<Point>& bends);
/// In squares, close enough to be joined by straight lines.
std::vector<PointF> CourseOf(const CLink& link);
bool RunsThrough(std::span<const PointF> course, const RectF& area);
/// All that a component may paint on, with its label and its shadow.
RectF ReachOf(const CInst& inst);
