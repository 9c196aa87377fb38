#pragma once

#include "platform/window/menu.h"

#include <QMenu>

/// Fills a menu and its submenus. A choice is acted on after the menu has closed, so it is free to replace the menu.
void AddItems(QMenu& menu, std::vector<MenuItem> items);
