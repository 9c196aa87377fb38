#pragma once

#include "model/module/module.h"

/// Takes out what a new module within `parent` can't take in: ports, and the ends of wireless links that it would cut.
/// Throws Refusal when nothing is left.
void LeaveOutside(InstList& insts, const CInstCustom& parent);

/// Puts some components into a new module in their place, with a port for each output whose links cross its border.
/// They play on. Throws Refusal, and may then be half done.
CInstCustom& MakeModuleOf(const InstList& insts);
