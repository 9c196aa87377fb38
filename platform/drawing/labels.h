/// Short texts on plates of their own.
#pragma once

#include "platform/drawing/graphics.h"

/// The text, or as much of it as is narrower than the width with "..." behind it.
std::string Shortened(std::string_view text, const Font& font, float width);

/// The tag that names a component: `text`, `size` pixels high, on a pale rounded plate. The plate starts at `position`;
/// a text wider than `width` overhangs by the same amount on both sides.
void DrawNameTag(Graphics& graphics, std::string_view text, PointF position, float size, int width);

enum class Emphasis { Plain, Highlighted };

/// The label of a display's grid line, on a plate that is `size` pixels high and hangs from `topCentre`.
void DrawAxisLabel(Graphics& graphics, std::string_view text, PointF topCentre, float size, Emphasis emphasis);
