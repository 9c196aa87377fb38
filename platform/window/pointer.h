/// The mouse pointer and the screens that it moves over. Every point here is in the coordinates of the whole desktop.
#pragma once

#include "platform/drawing/geometry.h"

#include <memory>

Point GetPointerPosition();
void MovePointer(Point to);

/// While the result lives, the window that was pressed there hears where the pointer would be on a screen without
/// edges. A mouse that only says where it is, as a virtual machine's does, stays at the edge.
std::shared_ptr<void> FreePointerFromEdges(Point press);

/// The pointer is invisible while any of these lives, so a drag that ends in whatever way gives it back.
class HiddenPointer {
public:
    HiddenPointer();
    ~HiddenPointer();
    HiddenPointer(const HiddenPointer&) = delete;
};

bool IsPointerHidden();

/// The screen that a point lies on; the primary one when it lies on none.
Rect GetScreenAround(Point point);
