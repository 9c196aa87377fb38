/// What the editor can be asked to do to a schematic. The application adds what concerns files and devices.
#pragma once

#include "editor/window/command.h"

class CInstCustom;

/// The one that a command for a module means: the selected one, or else the one that is shown.
CInstCustom& TargetModule(EditorWnd& editor);

Commands MakeEditCommands(EditorWnd& editor);
Commands MakeViewCommands(EditorWnd& editor);
Commands MakeModuleCommands(EditorWnd& editor);
/// Those that stand in no menu.
Commands MakeKeyCommands(EditorWnd& editor);

/// What can be done to the selection, and nothing that can't.
std::vector<MenuItem> MakeContextMenu(EditorWnd& editor);
