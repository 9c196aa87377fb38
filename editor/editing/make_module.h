#pragma once

#include "model/module/module.h"

/// Puts some components into a new module in their place, with a port for each output whose links cross its border.
/// They play on. Ports stay where they are. Throws Refusal, and may then be half done.
CInstCustom& MakeModuleOf(InstList insts);
