#pragma once

#include "platform/drawing/path.h"

/// The line of a link from its start through its bends to its end.
Path LinkCurve(std::span<const PointF> points);
