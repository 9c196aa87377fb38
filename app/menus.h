/// The menus of the main window.
#pragma once

#include "platform/window/menu.h"

class CInstCustom;
class CSchematicWnd;

/// Audio, MIDI In and MIDI Out: the options of the device components in and below a module.
std::vector<Menu> MakeDeviceMenus(CInstCustom& root);

Menu MakeZoomMenu(CSchematicWnd& view);
