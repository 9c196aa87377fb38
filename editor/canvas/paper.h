#pragma once

#include "editor/canvas/viewport.h"
#include "platform/drawing/image.h"
#include "platform/threads/timer.h"
#include "platform/window/dirty_areas.h"

class CInstCustom;
class Graphics;

/// The picture of a module's schematic, kept between paintings. Drags are drawn over it, a scroll copies it and draws
/// only what comes into sight, and a zoom stretches it until the wheel rests.
class Paper {
public:
    /// Is called when a stretched picture is due to be replaced.
    explicit Paper(std::function<void()> repaint) : m_zooming(std::move(repaint)) {}

    void Invalidate() { m_isStale = true; }
    void Invalidate(const Rect& pixels, const Viewport& viewport);
    void ExpectMoreZooming();

    bool IsWhite() const { return m_isWhite; }
    void SetWhite(bool white);

    void Draw(Graphics& graphics, CInstCustom& module, const Viewport& viewport);

private:
    /// Empty. Nothing can be placed beside it.
    void DrawSheet(Graphics& graphics, const RectF& sheet) const;
    void Follow(const Viewport& viewport, float density);
    /// Of the grid: the pixel of the display that is nearest to it, so that a scroll can copy the picture.
    PointF OnPixel(Point origin) const;
    void Render(CInstCustom& module, const Rect& part);

    Image m_picture, m_spare;
    Viewport m_viewport; ///< that the picture shows
    DirtyAreas m_dirty;  ///< in pixels from the grid's corner
    bool m_isStale = true;
    bool m_isWhite = false;
    Timer m_zooming;
};
