#pragma once

#include "platform/drawing/brush.h"
#include "platform/drawing/image.h"

/// The pixels in `area` of a gradient seen through `transform`. Qt has no gradient that follows a boundary.
Image RenderPathGradient(const PathGradient& gradient, const Transform& transform, const Rect& area);
