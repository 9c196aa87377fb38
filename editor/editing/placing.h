/// The two things that all edits are made of, with the reasons why they can fail. Both throw Refusal.
#pragma once

#include "editor/editing/grid.h"
#include "model/module/module.h"

/// Empty when the module can take a component of the kind.
std::string WhyNotPlace(CInstCustom& module, Kind kind);

CInst& PlaceOrRefuse(CInstCustom& module, Kind kind, Point at);

/// Whatever the types. A connector may be null, where a component turned out not to have it.
CLink& ConnectOrRefuse(CInstOutput* start, CInstInput* end);
