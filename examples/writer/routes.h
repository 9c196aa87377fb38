#pragma once

#include "model/module/module.h"

/// Bends the links that would run behind a component, so that each can be followed by eye. They keep clear of the pins
/// on their way, and no two turn at the same place.
void RouteLinks(CInstCustom& module);
