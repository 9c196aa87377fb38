#pragma once

#include "../kit/painter.h"

/// The back of a panel, with the instrument's name and two lines of small print.
void DrawCase(const Painter& panel, SizeF size, const char* name, const char* firstLine, const char* secondLine);

/// A card holds a display, and a row of knobs below it.
void DrawCard(const Painter& panel, const RectF& card, const char* heading);
RectF DisplayOf(const RectF& card);
PointF KnobOf(const RectF& card, int column);

/// What the keys lie in.
void DrawKeyBed(const Painter& panel, const RectF& keys);
