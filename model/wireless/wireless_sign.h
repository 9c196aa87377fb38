#pragma once

#include "platform/drawing/graphics.h"

inline constexpr Colour kConnectedWaves{0xFF96FF96};

/// The sign of a wireless link: a dot, on the grid, and two waves that leave it so many degrees from three o'clock.
inline void DrawWaves(Graphics& graphics, float zoom, PointF dot, float heading, Colour colour)
{
    const Graphics::SavedState saved(graphics);
    graphics.PrependTransform(
        Transform::Rotation(heading).Then(Transform::Translation(dot)).Then(Transform::Scaling(zoom, zoom)));

    const Pen pen{colour, 0.2f};
    graphics.DrawArc(pen, {-0.225f, -0.75f, 1, 1.5f}, 280, 160);
    graphics.DrawArc(pen, {-0.125f, -0.45f, 0.5f, 0.9f}, 275, 170);
    graphics.FillEllipse(colour, RectF{}.Inflated(0.135f));
}
