/// The rounded shapes that component bodies, tabs and controls are made of.
#pragma once

#include "platform/drawing/graphics.h"

/// `corner` is the diameter of the corners' circles; it is cut down to what the box has room for.
Path RoundRectPath(const RectF& box, float corner);

void DrawRoundRect(Graphics& graphics, const Pen& pen, const RectF& box, float corner);
void FillRoundRect(Graphics& graphics, const Brush& brush, const RectF& box, float corner);

enum class RoundEnd { Left, Right };

/// A box with one end square and the other a half circle.
Path TabPath(const RectF& box, RoundEnd end);
