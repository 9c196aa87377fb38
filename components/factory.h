#pragma once

#include "model/factory.h"

/// The factory that knows every component class of the program: what a `CSynth` is constructed with.
const ComponentFactory& GetComponentFactory();

/// The classes of all folders. To add a component, put its class on the list in its folder's classes.cpp: the
/// catalogue says which kinds it serves.
std::vector<ClassEntry> GetAllComponentClasses();

/// The kinds whose class the catalogue names and no folder lists.
std::vector<const CSymbol*> GetUnbuiltSymbols();
