/// The small signs in the corners of a module's box. Each is placed by its corner of the box, in grid squares.
#pragma once

#include "platform/drawing/geometry.h"

class Graphics;

void DrawLockSign(Graphics& graphics, float zoom, PointF topLeft);

/// Two arrows that chase each other: the module has copies that are kept alike.
void DrawSyncSign(Graphics& graphics, float zoom, PointF bottomLeft);

enum class PropertiesButton { Open, Close, Pinned };
void DrawPropertiesButton(Graphics& graphics, float zoom, PointF bottomRight, PropertiesButton look);
