#pragma once

#include "catalogue/shape.h"

enum class Layer { Shadow, Shapes };

/// Draws a layer of shapes that stay for ever where they are in memory. `reach` holds them, in grid units.
///
/// Bodies and pins are most of a schematic's strokes, and those of a kind are all alike wherever they fall on whole
/// pixels. So each is drawn once for the zoom of the moment, and then stamped.
void DrawStamped(Graphics& graphics, std::span<const CSymbElement> shapes, const Rect& reach, Layer layer, float zoom,
                 PointF origin);
