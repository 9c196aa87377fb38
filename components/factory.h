#pragma once

#include "model/factory.h"

/// The factory that knows every component class of the program: what a `CSynth` is constructed with.
const ComponentFactory& GetComponentFactory();
