#pragma once

#include "model/module/module.h"

/// Puts a new module in the place of some components, with copies of them inside and a port for each output whose links
/// cross its border. Ports stay where they are. Throws Refusal, and may then be half done.
CInstCustom& MakeModuleOf(InstList insts);
