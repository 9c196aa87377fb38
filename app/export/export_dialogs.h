/// The editor's two commands: each asks its questions, exports with a progress bar, and says how it went.
#pragma once

#include "model/file/module_header.h"

class CInstCustom;
class Window;

/// The header is what the dialog proposes.
void ExportAsProgram(Window& parent, CInstCustom& module, ModuleHeader header);
void ExportAsPlugin(Window& parent, CInstCustom& module, ModuleHeader header);
