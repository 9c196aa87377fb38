#pragma once

#include "model/recipe.h"

/// Says what a module does: in a text box within it, and in its tooltip. The box is no wider than so many squares.
void Remark(const Recipe& module, const char* text, Point at = {3, 3}, int width = 106);
