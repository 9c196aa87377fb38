/// Arrays of numbers in a View.
#pragma once

#include "components/gui/drawing/primitive.h"

class GraphPrimitive : public DrawingPrimitive {
public:
    using DrawingPrimitive::DrawingPrimitive;

protected:
    enum { kValues = 1, kGraphArea };

private:
    std::optional<RectF> PullArea(int id) override { return In(kGraphArea).GetArea(id); }
};

class CInstDrawGraphDots : public GraphPrimitive {
public:
    using GraphPrimitive::GraphPrimitive;

private:
    enum { kColour = 3, kRadius, kCentre };

    void Paint(int id, const DrawRequest& request, const RectF& box) override;
};

/// The superseded one: always centred, and it ends one step short of the right edge.
class CInstDrawGraphLines : public GraphPrimitive {
public:
    using GraphPrimitive::GraphPrimitive;

private:
    enum { kPen = 3 };

    void Paint(int id, const DrawRequest& request, const RectF& box) override;
};

class CInstDrawGraphLinesCL : public GraphPrimitive {
public:
    using GraphPrimitive::GraphPrimitive;

private:
    enum { kPen = 3, kCentre, kLog, kCurve, kMode };
    enum Mode { kLineOnly, kSolidFill, kGradientFill };

    void Paint(int id, const DrawRequest& request, const RectF& box) override;
};

/// "Point Array Lines"
class CInstDrawPALines : public DrawingPrimitive {
public:
    using DrawingPrimitive::DrawingPrimitive;

private:
    enum { kPoints = 2, kPen, kCentre, kCurve };

    void Paint(int id, const DrawRequest& request, const RectF& box) override;
};
