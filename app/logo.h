#pragma once

#include "platform/drawing/graphics.h"
#include "platform/drawing/image.h"

inline constexpr Colour kLogoColour{0xFFFFB02E};

/// A salamander whose body is a wave that dies away. It is twice as wide as high, and fills the width of `box`.
void DrawLogo(Graphics& graphics, const RectF& box);

Image MakeIcon();
