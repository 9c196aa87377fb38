#pragma once

#include "platform/drawing/geometry.h"
#include "platform/widgets/text_look.h"

#include <functional>

class Window;

struct PopupList {
    Rect field; ///< The list hangs below it, and each row is as large.
    TextLook look;
    std::vector<std::string> items;
    int selected = -1; ///< It starts in the middle of the rows, as far as the list allows.
    int mostRows = 8;
    std::function<void(int item)> choose;
};

/// Opens a scrolling list, and returns at once: what `choose` names may be gone when it is called.
void ShowPopupList(Window& window, PopupList list);
