#pragma once

#include "platform/drawing/geometry.h"
#include "platform/window/menu.h"

class Window;

/// By default a menu that is taller than the screen goes on in further columns, for as long as there is room for them.
struct MenuLayout {
    bool scrolls = false;  ///< one column, however long
    int rowsPerColumn = 0; ///< at least; 0 for as many as fit
};

/// Opens a menu at a point of the window, and returns at once: what a choice names may be gone when it is made.
void ShowPopupMenu(Window& window, Point at, std::vector<MenuItem> items, MenuLayout layout = {});
