/// The menus of the main window.
#pragma once

#include "platform/window/menu.h"

class CInstCustom;
class CSchematicWnd;
class CSynth;

/// Audio, MIDI In and MIDI Out: the options of the device components in and below some modules, which are asked for
/// whenever a menu opens.
std::vector<Menu> MakeDeviceMenus(std::function<std::vector<CInstCustom*>()> roots);

/// What the sound costs, or why there is none.
std::string DescribeSound(CSynth& synth, bool hasHiddenOutput);

Menu MakeZoomMenu(CSchematicWnd& view);
